-- Shows the result when the player leaves the dungeon: DungeonResult(window).

local DungeonFloor = require 'DungeonFloor'
local FormatMinutes = require 'FormatMinutes'
local Look = require 'Look'
local Text = require 'Text'

local game = CS.GameApp.Instance
local itemTable = CS.DBManager.Getinstance():GetResitem_templateList()

-- Returns the members of the team as ResultWnd shows them.
local function describeTeam(team)
  local highest = 0
  for _, member in ipairs(team) do highest = math.max(highest, member.killed) end
  local fighters = {}
  for _, member in ipairs(team) do
    local unit = game.UnitManager:GetUnitByUserId(member.playerUUID)
    local friend = not unit and CS.FriendsManager.GetInstance():FindPersonInfo(('%d'):format(member.playerUUID)) -- has already left
    if unit or friend then
      table.insert(fighters, {
        id = member.playerUUID, name = unit and unit.Data.Name or friend.Name, unit = unit,
        look = friend and Look.ConvertCard(friend.AvatarInfo), note = Text('cellar.fought', member.killed),
        best = #team > 1 and highest > 0 and member.killed == highest, isMe = unit == game.UnitManager.Self,
      })
    end
  end
  return fighters
end

local function describePrizes(prizes)
  local rows = {}
  for _, prize in ipairs(prizes) do
    table.insert(rows, { icon = itemTable:GetItem(prize.prefab).Icon, count = prize.num > 1 and prize.num or nil })
  end
  return rows
end

return function(wnd)
  local run -- what the team did. The server sends it before the player's prizes.
  wnd:OnMessage('Server_Dungeon_End_Info', function(info) run = info end)
  wnd:OnMessage('Server_Roguelike_Total_Prize', function(reward)
    local killedEnemies = 0
    for _, member in ipairs(run.team_info) do killedEnemies = killedEnemies + member.killed end
    local properties = game.UnitManager.Self.Data.Prop
    local others = DungeonFloor.HasOthers()
    uiMgr:OpenWindow('ResultWnd', true, {
      title = Text(others and 'cellar.playsOn' or 'cellar.end'), again = Text(others and 'result.rejoin' or 'result.again'),
      place = DungeonFloor.Name(), prizes = describePrizes(reward.list),
      stars = run.team_info[1].score, team = describeTeam(run.team_info),
      level = Text('cellar.grown', properties:GetPropUint(CS.ValueType.PropNewLevel, 1), reward.exp),
      growth = { properties:GetPropUint(CS.ValueType.PropExp, 0), properties:GetPropUint(CS.ValueType.PropExpLimit, 1) },
      facts = {
        { icon = 'ui://Common/mark-time', number = FormatMinutes(run.finish_time), title = Text 'cellar.time' },
        { icon = 'ui://Common/mark-boss', number = killedEnemies, title = Text 'cellar.beaten' },
      },
    })
  end)
end
