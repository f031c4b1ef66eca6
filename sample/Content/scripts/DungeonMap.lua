-- The map of the dungeon's floor in the corner of the main window, with the player's room in the middle.

local MapView = require 'MapView'
local Notices = require 'Notices'
local Show = require 'Show'
local Text = require 'Text'

local center <const> = 62 -- the distance of the map's middle from its left and upper edges, in pixels
local scale <const>, iconScale <const> = 0.5, 0.85

-- The radius of the round frame, including its rim. Signs can lie under the rim.
local radius <const> = 70

-- The game's names for rooms and signs, with their image, width and height. Others aren't drawn.
local images <const> = {
  roguelike_room = { 'ui://Common/floor-room', 34, 24 }, roguelike_room_unknown = { 'ui://Common/floor-unseen', 34, 24 },
  transverse_road = { 'ui://Common/floor-road', 20, 8 }, vertial_road = { 'ui://Common/floor-road', 8, 16 },
  roguelike_door = { 'ui://Common/mark-dungeon', 18, 18 }, roguelike_boss = { 'ui://Common/mark-boss', 18, 18 },
  chest = { 'ui://Resources/casket', 12, 12 },
  roguelike_shop = { 'ui://Resources/gold', 18, 18 }, mail_room = { 'ui://Common/mark-mail', 18, 18 },
}

return function(wnd)
  local minimap = wnd:Child 'minimap'
  local list, playerArrow = minimap:GetChild 'signs.signs', minimap:GetChild 'signs.player'
  local changed = true

  local function draw()
    local floor = MapView.Current()
    if not floor then return end
    playerArrow.Rotation = MapView.PlayerDirection()
    if not changed then return end
    changed = false
    local shown, playerPosition = {}, nil
    for _, icon in pairs(floor.MiniMapIconList) do
      if icon.type == CS.MiniMapIcon.IconType.Player then playerPosition = icon.pos end
      if images[icon.iconName] then table.insert(shown, icon) end
    end
    minimap.Visible = playerPosition ~= nil
    if not playerPosition then return end
    table.sort(shown, function(a, b) return a.priority < b.priority end)
    Show.Rows(list, shown, function(part, icon)
      local picture, width, height = table.unpack(images[icon.iconName])
      width, height = width * iconScale, height * iconScale
      part.Icon = picture
      part:GetChild('icon'):SetSize(width, height)
      local x, y = (icon.pos.x - playerPosition.x) / 100 * scale, (icon.pos.y - playerPosition.y) / 100 * scale
      part:SetXY(center + x - width / 2, center + y - height / 2)
      x, y = math.abs(x) + width / 2, math.abs(y) + height / 2
      part.Visible = x * x + y * y <= radius * radius
    end)
  end

  for _, event in ipairs { 'LevelMsg_OnAddIcon', 'LevelMsg_OnDeleteIcon' } do
    wnd:OnEvent(event, function() changed = true end)
  end
  wnd:OnKey('M', function() Notices.Show(Text 'map.none') end)
  wnd:Watch(0.25, draw)
end
