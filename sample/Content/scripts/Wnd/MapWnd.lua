-- The land as far as it was seen.

local Window = require 'Window'
local Show = require 'Show'

local MapWnd = Window.Of 'Map'
MapWnd.modal = true

-- Puts one of the package's components on the map; at: the place of its middle or foot on the sheet.
local function put(on, component, at, values)
  local part = CS.UIPackage.CreateObject('Map', component)
  on:AddChild(part)
  Show.Values(part, values)
  part:SetXY(at[1] - part.Width / 2, at[2] - part.Height)
end

-- map: the place's name, how much of it is known, the kinds of signs, and on the sheet the names of lands and the signs
function MapWnd:Draw(map)
  self:Show { place = map.place, known = map.known }
  self:Fill('kinds', map.kinds, function(row, kind)
    Show.Values(row, { title = kind.name, icon = kind.icon, count = kind.count or '' })
    row.Selected = not kind.hidden
  end)
  self:Fill('marks', map.marks)
  if map.marks[1] then self:Choose('marks', 1) end
  local signs = self:Child 'sheet.signs'
  signs:RemoveChildren(true)
  for _, region in ipairs(map.regions) do put(signs, 'Region', region.at, { title = region.name }) end
  for _, sign in ipairs(map.signs) do put(signs, 'Sign', sign.at, { title = sign.name, icon = sign.icon }) end
end

return MapWnd
