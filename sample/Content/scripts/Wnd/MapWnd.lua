-- The land as far as it was seen.

local Window = require 'Window'
local Land = require 'Land'
local Net = require 'Net'
local Show = require 'Show'
local Text = require 'Text'

local MapWnd = Window.Of 'Map'
MapWnd.modal = true

local nearest <const>, farthest <const>, step <const> = 2.5, 0.3, 1.25

local types <const> = CS.MiniMapIcon.IconType

-- What signs can stand for, and what the player calls it.
local kinds <const> = {
  { type = types.Player, name = 'map.friends', icon = 'ui://Common/mark-friends' },
  { type = types.HighLight, name = 'map.beasts', icon = 'ui://Common/mark-boss' },
  { type = types.TaskofNPC, name = 'map.tasks', icon = 'ui://Common/mark-ask' },
  { type = types.NPC, name = 'map.people', icon = 'ui://Common/mark-talk' },
  { type = types.Flag, name = 'map.marks', icon = 'ui://Common/mark-place' },
}

-- Puts one of the package's components on the map; at: the place of its middle or foot on the sheet.
local function put(on, component, at, values)
  local part = CS.UIPackage.CreateObject('Map', component)
  on:AddChild(part)
  Show.Values(part, values)
  part:SetXY(at[1] - part.Width / 2, at[2] - part.Height)
  return part
end

function MapWnd:Init()
  self.hidden = {}
  self.scale = 0.8
  local ground = self:Child 'sheet.ground'
  self:OnClick('nearer', function() self:Zoom(step) end)
  self:OnClick('farther', function() self:Zoom(1 / step) end)
  self:OnClick('toMe', function() self:LookAt(Land.Here()) end)
  self:OnClick('dungeons', function() uiMgr:OpenWindow('DungeonWnd', true) end)
  self:Child('sheet'):On('onMouseWheel'):Add(function(event)
    self:Zoom(event.InputEvent.Wheel > 0 and 1 / step or step)
  end)
  ground:On('onDragMove'):Add(function() self:PlaceSigns() end)
  ground.OnClick:Add(function(event) self:WalkTo(self:Under(event)) end)
  ground:On('onRightClick'):Add(function(event) self:Mark(self:Under(event)) end)
  self:OnChoose('kinds', function(kind)
    self.hidden[kind.type] = not self.hidden[kind.type]
    self:DrawSigns()
  end)
  self:OnChoose('marks', function(mark) self:LookAt(mark.at) end)
  for _, event in ipairs { 'LevelMsg_OnAddIcon', 'LevelMsg_OnDeleteIcon' } do
    self:Hear(event, function() self:Every(0, function() self:DrawSigns() end, 1) end)
  end
  self:Every(0.25, function() if self.signs then self:PlaceSigns() end end)
end

-- Without example data it shows the land that the player is in.
function MapWnd:Shown(example)
  if example then return self:Draw(example) end
  local map = Land.Known()
  if not map or map.Side == 0 then return end
  local ground = self:Child 'sheet.ground'
  ground:GetChild('land').Texture = map.MinimapTex
  ground:GetChild('cover').Texture = map.MinimapFogTex
  ground:AddChildAt(map.NormalIconImage, 1)
  ground.Rotation = Land.Turn()
  self:Show { place = Text 'map.valley', known = Text('map.known', math.floor(map.Known * 100)), dungeons = true }
  self:DrawSigns()
  self:LookAt(Land.Here())
end

-- The place on the land below the pointer.
function MapWnd:Under(event)
  return self:Child('sheet.ground'):GlobalToLocal(event.InputEvent.Position)
end

function MapWnd:LookAt(place)
  if not place then return end
  local ground, sheet = self:Child 'sheet.ground', self:Child 'sheet'
  local x, y = Land.Seen(place, self.scale)
  ground:SetScale(self.scale, self.scale)
  ground:SetXY(sheet.Width / 2 - x, sheet.Height / 2 - y)
  self:PlaceSigns()
end

-- What is in the middle stays there.
function MapWnd:Zoom(times)
  local ground, sheet = self:Child 'sheet.ground', self:Child 'sheet'
  local scale = math.min(math.max(self.scale * times, farthest), nearest)
  local x, y = ground.X - sheet.Width / 2, ground.Y - sheet.Height / 2
  ground:SetXY(sheet.Width / 2 + x * scale / self.scale, sheet.Height / 2 + y * scale / self.scale)
  ground:SetScale(scale, scale)
  self.scale = scale
  self:PlaceSigns()
end

function MapWnd:WalkTo(place)
  local player = CS.GameApp.Instance.GameData.Self.PlayerSelf
  self:Close()
  player:OnPathFinding(Land.Known():Mini2WorldPos(place))
end

-- A mark where there was none, and none where there was one.
function MapWnd:Mark(place)
  local map = Land.Known()
  local near <const> = 24
  for _, mark in ipairs(self.marks) do
    if math.abs(mark.at.X - place.X) + math.abs(mark.at.Y - place.Y) < near / self.scale then
      return Net.Send('Client_Notify_Icon_Disappear', { icon = { { icontype = types.Flag, id = mark.id } } })
    end
  end
  local world = map:Mini2WorldPos(place)
  Net.Send('Client_Set_Flag_Icon', { x = world.X, z = world.Z })
end

-- Makes the signs anew: some came, went or were hidden.
function MapWnd:DrawSigns()
  local map = Land.Known()
  local layer = self:Child 'sheet.signs'
  layer:RemoveChildren(true)
  self.signs, self.marks = {}, {}
  local counts = {}
  for _, icon in pairs(map.MiniMapIconList) do
    -- Who has a task for the player is as good as a task's place, also while he can't be seen.
    local kind = icon.type == types.Movable and types.TaskofNPC or icon.type
    counts[kind] = (counts[kind] or 0) + 1
    local at = map:WorldPos2MiniInt100(icon.pos)
    if kind == types.Flag then table.insert(self.marks, { title = Text('map.mark', #self.marks + 1), at = at, id = icon.id }) end
    for _, known in ipairs(kinds) do
      if known.type == kind and not self.hidden[kind] then
        table.insert(self.signs, { icon = icon, part = put(layer, 'Sign', { 0, 0 }, { icon = known.icon, title = '' }) })
      end
    end
  end
  self.me = put(layer, 'Sign', { 0, 0 }, { icon = 'ui://Common/mark-here', title = '' })
  local rows = {}
  for place, kind in ipairs(kinds) do
    rows[place] = { type = kind.type, title = Text(kind.name), icon = kind.icon, count = counts[kind.type] or '' }
  end
  self:Fill('kinds', rows, function(row, kind)
    Show.Values(row, { title = kind.title, icon = kind.icon, count = kind.count })
    row.Selected = not self.hidden[kind.type]
  end)
  self:Fill('marks', self.marks, function(row, mark) Show.Values(row, { title = mark.title }) end)
  self:PlaceSigns()
end

function MapWnd:PlaceSigns()
  if not self.signs then return end
  local map, ground = Land.Known(), self:Child 'sheet.ground'
  local function place(part, at)
    local x, y = Land.Seen(at, self.scale)
    part:SetXY(ground.X + x - part.Width / 2, ground.Y + y - part.Height / 2)
  end
  map:RefreshAllMovableIcons()
  for _, sign in ipairs(self.signs) do place(sign.part, map:WorldPos2MiniInt100(sign.icon.pos)) end
  local here = Land.Here()
  if here then place(self.me, here) end
end

-- map: the place's name, how much of it is known, the kinds of signs, and on the sheet the names of lands and the signs
function MapWnd:Draw(map)
  self:Show { place = map.place, known = map.known }
  self:Fill('kinds', map.kinds, function(row, kind)
    Show.Values(row, { title = kind.name, icon = kind.icon, count = kind.count or '' })
    row.Selected = not kind.hidden
  end)
  self:Fill('marks', map.marks)
  if map.marks[1] then self:Child('marks').SelectedIndex = 0 end
  local signs = self:Child 'sheet.signs'
  signs:RemoveChildren(true)
  for _, region in ipairs(map.regions) do put(signs, 'Region', region.at, { title = region.name }) end
  for _, sign in ipairs(map.signs) do put(signs, 'Sign', sign.at, { title = sign.name, icon = sign.icon }) end
end

return MapWnd
