-- The signs on the minimap and on the large map.

local MapView = require 'MapView'
local Quests = require 'Quests'
local Team = require 'Team'
local Text = require 'Text'

local game, types = CS.GameApp.Instance, CS.MiniMapIcon.IconType

local MapSigns = {}

-- The kinds of signs, in the order of the map's list. Signs with "guides" lead the player: they are visible on unexplored land, too, and
-- when they are too far away for the minimap, they stay at its edge.
-- On the large map, a sign with "stands" is drawn above its position. Other signs are centred on their position.
MapSigns.kinds = {
  { id = 'friends', icon = 'ui://Common/mark-friends', guides = true },
  { id = 'homes', icon = 'ui://Common/mark-home' },
  { id = 'tasks', icon = 'ui://Common/mark-ask', guides = true },
  { id = 'beasts', icon = 'ui://Common/mark-boss' },
  { id = 'dungeons', icon = 'ui://Common/mark-dungeon' },
  { id = 'things', icon = 'pickaxe' }, -- resources, which the game draws as a single image
  { id = 'marks', icon = 'ui://Common/mark-place', guides = true, stands = true },
}

for _, kind in ipairs(MapSigns.kinds) do MapSigns.kinds[kind.id] = kind end

-- The game has a list of all signs except places. The server sends each place once, with a name like "homes/camp" or "lands/quarry".
local placeIcons = {}

game:AddEventListener('LevelMsg_OnAddIcon', function(event)
  if event.Data.iconName:find '/' then table.insert(placeIcons, event.Data) end
end)
game:AddEventListener('LevelMsg_ExitSceneComplete', function() placeIcons = {} end)

local function nameOfRole(role)
  for _, member in ipairs(Team.members) do
    if member.role_base_info.role_id == role then return member.role_base_info.name end
  end
  local friend = CS.FriendsManager.GetInstance():FindPersonInfo(tostring(role))
  return friend and friend.Name or ''
end

local function nameOfNpc(icon)
  local npc = game.NpcManager:FindByMapIcon(icon.id)
  return npc and Quests.NameOf(npc) or ''
end

-- Dungeons have the same name as in their list.
local function nameOfPlace(kind, name)
  local dungeon = kind == MapSigns.kinds.dungeons and game.GameData.DugeonInfo:GetDugeonInfoByID(math.tointeger(name))
  return Text(dungeon and dungeon.Name or 'map.' .. name)
end

local markerCount

-- Returns the kind and name of a sign, by the game's type.
local readers <const> = {
  [types.Player] = function(icon) return 'friends', nameOfRole(icon.id) end,
  [types.HighLight] = function(icon) return 'beasts', Text('map.' .. icon.iconName) end,
  [types.TaskofNPC] = function(icon) return 'tasks', nameOfNpc(icon) end,
  [types.Movable] = function(icon) return 'tasks', nameOfNpc(icon) end, -- an NPC with a quest who isn't in view
  [types.Flag] = function()
    markerCount = markerCount + 1
    return 'marks', Text('map.mark', markerCount)
  end,
}

-- The game's names for quest signs end with a number: odd for an offer, even for a finished quest. Special quests have their
-- own sign.
local function imageOf(kind, icon)
  if icon.iconName == 'quest5' then return 'ui://Common/mark-star' end
  local number = kind.id == 'tasks' and icon.iconName:match '_line(%d)$'
  if not number then return kind.icon end
  return number % 2 == 1 and 'ui://Common/mark-tasks' or 'ui://Common/mark-done'
end

-- Returns all signs, each with its kind, image, name and the game's own icon. Regions ("lands") have no kind and no image.
function MapSigns.All()
  local signs = {}
  markerCount = 0
  for _, icon in pairs(MapView.Current().MiniMapIconList) do
    if readers[icon.type] then
      local kind, name = readers[icon.type](icon)
      kind = MapSigns.kinds[kind]
      table.insert(signs, { kind = kind, picture = imageOf(kind, icon), title = name, icon = icon })
    end
  end
  for _, icon in ipairs(placeIcons) do
    local kind, name = icon.iconName:match '^(%a+)/(%w+)$'
    kind = MapSigns.kinds[kind]
    table.insert(signs, { kind = kind, picture = kind and kind.icon, title = nameOfPlace(kind, name), icon = icon })
  end
  return signs
end

-- Returns the position on the map. Nil if the player hasn't explored it yet.
function MapSigns.PositionOf(sign)
  local isVisible = sign.kind and sign.kind.guides or MapView.IsExplored(sign.icon.pos)
  return isVisible and MapView.Current():WorldPos2MiniInt100(sign.icon.pos) or nil
end

-- Returns the id of the dungeon at a position in the world.
function MapSigns.DungeonAt(position)
  for _, icon in ipairs(placeIcons) do
    local number = icon.iconName:match '^dungeons/(%d+)$'
    local isHere = math.abs(icon.pos.x / 100 - position.X) < 1 and math.abs(icon.pos.y / 100 - position.Z) < 1
    if number and isHere then return tonumber(number) end
  end
end

return MapSigns
