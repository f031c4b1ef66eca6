-- The map of everything that the player has seen.

local Window = require 'Window'
local Destination = require 'Destination'
local MapView = require 'MapView'
local MapSigns = require 'MapSigns'
local Net = require 'Net'
local Show = require 'Show'
local Text = require 'Text'

local MapWnd = Window.Of 'Map'
MapWnd.modal = true
MapWnd.scale = 2 -- kept for the next time

-- The distance at which the player stops. Otherwise, they would stand inside people.
local beside <const> = 2

local maxScale <const>, minScale <const>, zoomStep <const> = 2.5, 0.3, 1.25
local iconHeight <const> = 34 -- the height of the signs' images
local margin <const> = 80 -- the space around the player and the position that the map shows together, for their signs and names

-- The name of a sign is below its image, or above if there is no space. Both positions are relative to the sign's upper edge.
local below <const>, above <const> = 33, -19
local nameHeight <const> = 18

local function addPart(on, component, values)
  local part = CS.UIPackage.CreateObject('Map', component)
  on:AddChild(part)
  Show.Values(part, values)
  return part
end

function MapWnd:Init()
  self.hidden = {}
  local ground = self:Child 'sheet.ground'
  self:OnEachClick('nearer', function() self:Zoom(zoomStep) end)
  self:OnEachClick('farther', function() self:Zoom(1 / zoomStep) end)
  self:OnClick('toMe', function() self:LookAt(MapView.PlayerPosition()) end)
  self:OnClick('dungeons', function() uiMgr:OpenWindow('DungeonWnd', true) end)
  self:Child('sheet'):On('onMouseWheel'):Add(function(event)
    self:Zoom(event.InputEvent.Wheel > 0 and 1 / zoomStep or zoomStep)
  end)
  ground:On('onDragMove'):Add(function() self:PlaceSigns() end)
  ground.OnClick:Add(function(event)
    if self:IsOnImage(self.aim, event) then return self:WalkTo(self:Goal()) end
    local sign = self:SignAt(event)
    if sign and sign.kind == MapSigns.kinds.dungeons then
      return uiMgr:OpenWindow('DungeonWnd', true, tonumber(sign.icon.iconName:match '%d+$'))
    end
    self:WalkTo(MapView.Current():Mini2WorldPos(sign and MapSigns.PositionOf(sign) or self:PositionAt(event)))
  end)
  ground:On('onRightClick'):Add(function(event) self:ToggleMarker(event) end)
  self:Child('kinds').SelectionMode = CS.SelectionMode.None -- each has a checkbox of its own
  self:OnChoose('kinds', function(kind, index)
    self.hidden[kind.id] = not self.hidden[kind.id]
    self:Child('kinds'):GetChildAt(index - 1).Selected = not self.hidden[kind.id]
    MapView.Current().NormalIconImage.Visible = not self.hidden.things
    self:PlaceSigns()
  end)
  self:OnChoose('marks', function(mark) self:LookAt(MapSigns.PositionOf(mark)) end)
  for _, event in ipairs { 'LevelMsg_OnAddIcon', 'LevelMsg_OnDeleteIcon' } do
    self:OnEvent(event, function() self.isOutdated = true end)
  end
  self:Every(0, function() if self.isOutdated then self:DrawSigns() end end)
  self:Every(0.25, function() self:PlaceSigns() end)
end

-- Without a map, the window stays empty. Example.lua then calls Draw.
function MapWnd:Shown()
  if not MapView.HasLand() then return end
  local map = MapView.Current()
  self.searchedPosition, self.scale = nil, nil
  local ground = self:Child 'sheet.ground'
  ground:GetChild('land').Texture = map.MinimapTex
  ground:GetChild('cover').Texture = map.MinimapFogTex
  ground:AddChildAt(map.NormalIconImage, 1)
  map.NormalIconImage.Visible = true
  ground.Rotation = MapView.Rotation()
  local knownPercent = math.max(math.floor(map.Known * 100), 1) -- the first steps count as 1 %
  local isAway = CS.GameApp.Instance.LevelManager.LevelType == CS.LevelTypeE.npcHome
  self:Show { place = Text(isAway and 'map.away' or 'map.valley'), known = Text('map.known', knownPercent), dungeons = true }
  self:DrawSigns()
  self:LookAt(MapView.PlayerPosition())
end

-- Returns the position on the map below the pointer.
function MapWnd:PositionAt(event)
  return self:Child('sheet.ground'):GlobalToLocal(event.InputEvent.Position)
end

function MapWnd:LookAt(position)
  if not position then return end
  local ground, sheet = self:Child 'sheet.ground', self:Child 'sheet'
  local x, y = MapView.ToScreen(position, self.scale)
  ground:SetScale(self.scale, self.scale)
  ground:SetXY(sheet.Width / 2 - x, sheet.Height / 2 - y)
  self:PlaceSigns()
end

local function clampScale(scale) return math.min(math.max(scale, minScale), maxScale) end

-- Changes the scale. The middle of the view stays in place.
function MapWnd:Zoom(factor)
  local ground, sheet = self:Child 'sheet.ground', self:Child 'sheet'
  local scale = clampScale(self.scale * factor)
  local x, y = ground.X - sheet.Width / 2, ground.Y - sheet.Height / 2
  ground:SetXY(sheet.Width / 2 + x * scale / self.scale, sheet.Height / 2 + y * scale / self.scale)
  ground:SetScale(scale, scale)
  self.scale, MapWnd.scale = scale, scale
  self:PlaceSigns()
end

-- Shows a position in the world together with the player, because the land between them may be unexplored. The marker for the next
-- destination then marks this position instead.
function MapWnd:ShowPosition(position)
  self.searchedPosition = position
  local sheet, goal, player = self:Child 'sheet', MapView.FromWorld(position), MapView.PlayerPosition()
  local x, y = MapView.ToScreen(goal, 1)
  local playerX, playerY = MapView.ToScreen(player, 1)
  self.scale = clampScale(math.min(
    (sheet.Width - 2 * margin) / math.abs(x - playerX), (sheet.Height - 2 * margin) / math.abs(y - playerY)))
  self:LookAt((goal + player) / 2)
end

function MapWnd:WalkTo(position)
  local player = CS.GameApp.Instance.GameData.Self.PlayerSelf
  self:Close()
  player:OnPathFinding(position, beside)
end

-- Returns the position in the world that the aim marks, if any.
function MapWnd:Goal() return self.searchedPosition or Destination.Position() end

-- Whether the pointer is on the image of a sign. Some signs stand above their position.
function MapWnd:IsOnImage(part, event)
  local at = self:Child('sheet.signs'):GlobalToLocal(event.InputEvent.Position)
  local x, y = at.X - part.X - part.Width / 2, at.Y - part.Y - iconHeight / 2
  return part.Visible and math.max(math.abs(x), math.abs(y)) < iconHeight / 2
end

-- Returns the sign below the pointer.
function MapWnd:SignAt(event)
  for index = #self.signs, 1, -1 do
    local sign = self.signs[index]
    if sign.kind and self:IsOnImage(sign.part, event) then return sign end
  end
end

-- Adds a marker below the pointer, or removes the marker that is already there.
function MapWnd:ToggleMarker(event)
  local mark = self:SignAt(event)
  if mark and mark.kind == MapSigns.kinds.marks then
    return Net.Send('Client_Notify_Icon_Disappear', { icon = { { icontype = mark.icon.type, id = mark.icon.id } } })
  end
  local world = MapView.Current():Mini2WorldPos(self:PositionAt(event))
  Net.Send('Client_Set_Flag_Icon', { x = world.X, z = world.Z })
end

-- Creates all signs again, after some were added or removed.
function MapWnd:DrawSigns()
  local layer = self:Child 'sheet.signs'
  layer:RemoveChildren(true)
  self.signs, self.marks, self.isOutdated = MapSigns.All(), {}, false
  local counts = {}
  for _, sign in ipairs(self.signs) do
    local kind = sign.kind
    sign.part = addPart(layer, kind and 'Sign' or 'Region', { title = sign.title, icon = sign.picture })
    if kind and MapSigns.PositionOf(sign) then counts[kind.id] = (counts[kind.id] or 0) + 1 end
    if kind == MapSigns.kinds.marks then table.insert(self.marks, sign) end
  end
  self.aim = addPart(layer, 'Sign', { icon = 'ui://Common/mark-aim', title = '' })
  self.me = addPart(layer, 'Sign', { icon = 'ui://Common/mark-here', title = '' })
  self:Fill('kinds', MapSigns.kinds, function(row, kind)
    Show.Values(row, { title = Text('map.' .. kind.id), icon = kind.icon, count = counts[kind.id] or '' })
    row.Selected = not self.hidden[kind.id]
  end)
  self:Fill('marks', self.marks, function(row, mark) Show.Values(row, { title = mark.title }) end)
  self:PlaceSigns()
end

function MapWnd:PlaceSigns()
  if not self.signs then return end
  local ground = self:Child 'sheet.ground'
  -- Puts a part on a position. pinY: how far below the part's upper edge the position is
  local function movePart(part, at, pinY)
    part.Visible = at ~= nil
    if not at then return end
    local x, y = MapView.ToScreen(at, self.scale)
    part:SetXY(ground.X + x - part.Width / 2, ground.Y + y - pinY)
  end
  MapView.Current():RefreshAllMovableIcons()
  for _, sign in ipairs(self.signs) do
    local kind = sign.kind
    local at = not (kind and self.hidden[kind.id]) and MapSigns.PositionOf(sign) or nil
    movePart(sign.part, at, not kind and sign.part.Height / 2 or kind.stands and iconHeight or iconHeight / 2)
  end
  self:HideOverlappingNames(self.signs)
  local goal, sheet, aim = self:Goal(), self:Child 'sheet', self.aim
  movePart(aim, goal and MapView.FromWorld(goal), iconHeight / 2)

  -- Outside of the view, the aim stays at its edge, in the direction of the goal.
  local middleX, middleY = (sheet.Width - aim.Width) / 2, (sheet.Height - iconHeight) / 2
  local x, y = aim.X - middleX, aim.Y - middleY
  local distance = math.max(math.abs(x) / middleX, math.abs(y) / middleY, 1)
  aim:SetXY(middleX + x / distance, middleY + y / distance)
  local playerPosition = MapView.PlayerPosition()
  movePart(self.me, playerPosition, iconHeight / 2)
  if playerPosition then self.me:GetChild('icon').Rotation = MapView.PlayerDirection() end
end

-- Hides names that would cover others. They appear when the player zooms in. Names of regions are always shown.
function MapWnd:HideOverlappingNames(signs)
  local takenAreas = {}
  local function isFree(left, top, right)
    for _, other in ipairs(takenAreas) do
      if left < other.right and right > other.left and top < other.bottom and top + nameHeight > other.top then return false end
    end
    return true
  end
  local function placeTitle(part, title, y)
    local left, top = part.X + (part.Width - title.TextSize.X) / 2, part.Y + y
    local right = left + title.TextSize.X
    if not isFree(left, top, right) then return false end
    title.Y = y
    table.insert(takenAreas, { left = left, top = top, right = right, bottom = top + nameHeight })
    return true
  end
  local named = {}
  for _, sign in ipairs(signs) do
    local part = sign.part
    local x = part.X + part.Width / 2
    if part.Visible and sign.kind then
      local halfWidth = iconHeight / 3
      table.insert(takenAreas, { left = x - halfWidth, top = part.Y + 4, right = x + halfWidth, bottom = part.Y + iconHeight - 4 })
      table.insert(named, part)
    elseif part.Visible then
      local size, y = part:GetChild('title').TextSize, part.Y + part.Height / 2
      table.insert(takenAreas, { left = x - size.X / 2, top = y - size.Y / 2, right = x + size.X / 2, bottom = y + size.Y / 2 })
    end
  end
  for _, part in ipairs(named) do
    local title = part:GetChild 'title'
    title.Visible = placeTitle(part, title, below) or placeTitle(part, title, above)
  end
end

-- Shows example data. map: the name of the place, how much of it is known, the kinds of signs, the names of regions, and the signs
function MapWnd:Draw(map)
  self:Show { place = map.place, known = map.known }
  self:Fill('kinds', map.kinds, function(row, kind)
    Show.Values(row, { title = kind.name, icon = kind.icon, count = kind.count or '' })
    row.Selected = not kind.hidden
  end)
  self:Fill('marks', map.marks)
  if map.marks[1] then self:Child('marks').SelectedIndex = 0 end
  local layer, signs = self:Child 'sheet.signs', {}
  layer:RemoveChildren(true)
  local function put(component, sign)
    local part = addPart(layer, component, { title = sign.name, icon = sign.icon })
    part:SetXY(sign.at[1] - part.Width / 2, sign.at[2] - part.Height)
    table.insert(signs, { part = part, kind = sign.icon }) -- regions have neither an icon nor a kind
  end
  for _, region in ipairs(map.regions) do put('Region', region) end
  for _, sign in ipairs(map.signs) do put('Sign', sign) end
  self:HideOverlappingNames(signs)
end

return MapWnd
