-- The player's floor of the dungeon: its number, its reward, and the way to the next one.

local Net = require 'Net'
local Notices = require 'Notices'
local Text = require 'Text'

local game = CS.GameApp.Instance

local DungeonFloor = { number = 1 }

-- The status of a reward that the player can take. Each finished floor gives one, and so does the first boss of each month.
local unclaimed <const> = 1

local function collectRewards(info)
  for _, finished in ipairs(info.floor_info_list) do
    if finished.prize_flag == unclaimed then Net.Send('Client_Get_Roguelike_Travel_Prize', { floor = finished.floor }) end
  end
  if info.battle_season_prize == unclaimed then
    Notices.Show(Text 'cellar.month')
    Net.Send 'Client_Roguelike_Get_Battle_Season_Prize'
  end
end

local function describeFloor()
  local dungeon = game.GameData.DugeonInfo:GetDugeonInfoByID(game.GameData.CurLevelData.CurDungeonID)
  return Text('cellar.floor', Text(dungeon and dungeon.Name or 'guide.cellar'), DungeonFloor.number)
end

-- Returns where the player is. In the camp, the number is already that of the next floor.
function DungeonFloor.Name()
  return game.LevelManager.LevelType == CS.LevelTypeE.roguelikeCamp and Text 'camp.title' or describeFloor()
end

-- Whether other players are in the dungeon. All of them are always in the same room.
function DungeonFloor.HasOthers()
  for _, unit in pairs(game.UnitManager.UnitLst) do
    if unit.IsPlayer and unit ~= game.UnitManager.Self then return true end
  end
  return false
end

-- The view ends at the walls, so the way to the left door leads behind the followed quest. The quest lets the player click on the
-- door, and shows who is behind it.
local function revealPlayerBehindQuest(wnd)
  local tracker, player = wnd:Child 'tracker', game.UnitManager.Self
  if not player then return end
  local head, feet = CS.FairyUtils.WorldPos2FuiPos(player.Skin.HeadUpPosition), CS.FairyUtils.WorldPos2FuiPos(player.Skin.Position)
  local margin = (feet.Y - head.Y) / 2
  local isCovered = feet.X < tracker.X + tracker.Width + margin and feet.Y > tracker.Y and head.Y < tracker.Y + tracker.Height + margin
  tracker.Alpha = isCovered and 0.25 or 1
end

function DungeonFloor.HandleEvents(wnd)
  local function showNumber() wnd:Show { hour = DungeonFloor.Name() } end -- instead of the time of day

  wnd:OnEvent('Game_Language_Changed', showNumber)
  wnd:OnMessage('Server_Roguelike_Info', function(info)
    DungeonFloor.number = info.cur_floor
    showNumber()
    collectRewards(info)
  end)
  Net.Send 'Client_Roguelike_Info_Req'
  wnd:Child('tracker').Touchable = false
  wnd:Every(0.2, function() revealPlayerBehindQuest(wnd) end)
  local goesDown = false
  local function enter(portal) game.UnitManager.Self:OnPathFinding(portal.Skin.Position) end
  wnd:OnEvent('Roguelike_GoNextLevel', function()
    local number = DungeonFloor.number
    uiMgr:OpenWindow('QuestionWnd', true, {
      title = describeFloor(), text = Text 'cellar.next', yes = Text 'dungeon.enter', acceptsSpace = true,
      act = function()
        -- A teammate may have opened the portal while the player was reading the question.
        local portal = game.UnitManager:GetUnitByObjName 'portal03'
        if portal then return enter(portal) end
        goesDown = true
        Net.Send('Client_Roguelike_Choose_Floor', { floor = number })
      end,
    })
  end)
  wnd:OnEvent('UnitBaseCreated', function(id)
    local unit = game.UnitManager:GetUnitByObjId(id)
    if unit.Data.Prefab ~= 'portal03' then return end
    if goesDown then enter(unit) else Notices.Show(Text 'cellar.portal') end
  end)
end

return DungeonFloor
