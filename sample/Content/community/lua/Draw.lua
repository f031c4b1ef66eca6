-- Functions to draw the screens of the community panel. Main.lua sets "folder", the folder of the panel's files.

local Draw = {}

function Draw.Point(x, y) return CS.Vector2(x, y) end

-- Adds a widget to a parent. anchor: the point where the two are aligned, as a fraction of their sizes, such as (0.5, 0) for the
-- middle of the upper edge
function Draw.AddWidget(kind, parent, anchor, size, position)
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
function Draw.LoadImage(picture, callback)
  CS.HttpHelper.GetTexture(CS.SDKManager.Instance, Draw.folder .. picture .. '.png', function(texture)
    callback(texture and CS.UITexture(texture))
  end, '')
end

return Draw
