-- What the panel's screens are drawn with. "folder" is that of the panel's files.

local Draw = {}

function Draw.Point(x, y) return CS.Vector2(x, y) end

-- A widget on another one. "at" is the point that both have in one place, as shares of their sizes.
function Draw.Put(kind, below, at, size, position)
  local widget = CS.SceneObject('Part', below.Transform):Add(kind)
  widget.Object:Get(CS.Area):Place(at, size, position)
  return widget
end

function Draw.Style(label, size, bold, color)
  local style = CS.TextStyle()
  style.Size, style.Bold, style.Color = size, bold, color or CS.KitColors.Ink
  label.Style = style
  return label
end

-- Calls back with nothing when there is no such picture.
function Draw.Load(picture, callback)
  CS.HttpHelper.GetTexture(CS.SDKManager.Instance, Draw.folder .. picture .. '.png', function(texture)
    callback(texture and CS.UITexture(texture))
  end, '')
end

return Draw
