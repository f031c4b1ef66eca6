-- Functions to draw the panel's screens. "folder" is the folder of the panel's files.

local Draw = {}

function Draw.Point(x, y) return CS.Vector2(x, y) end

-- Creates a widget on another one. The anchor is the point where both are aligned, as a fraction of their sizes.
function Draw.Put(kind, parent, anchor, size, position)
  local widget = CS.SceneObject('Part', parent.Transform):Add(kind)
  widget.Object:Get(CS.Area):Place(anchor, size, position)
  return widget
end

function Draw.Style(label, size, bold, color)
  local style = CS.TextStyle()
  style.Size, style.Bold, style.Color = size, bold, color or CS.KitColors.Ink
  label.Style = style
  return label
end

-- Calls back with nil if the image doesn't exist.
function Draw.Load(picture, callback)
  CS.HttpHelper.GetTexture(CS.SDKManager.Instance, Draw.folder .. picture .. '.png', function(texture)
    callback(texture and CS.UITexture(texture))
  end, '')
end

return Draw
