-- The dungeon in the main window: enemies that are left, the next floor, and the result at the end.

local DungeonCamp = require 'DungeonCamp'
local FormatMinutes = require 'FormatMinutes'
local Look = require 'Look'
local Net = require 'Net'
local News = require 'News'
local Notices = require 'Notices'
local Prices = require 'Prices'
local Task = require 'Task'
local Text = require 'Text'

local game, queue = CS.GameApp.Instance, CS.EventManager.Instance
local itemTable = CS.DBManager.Getinstance():GetResitem_templateList()

local Dungeon = {}

function Dungeon.IsInside()
  local level = game.LevelManager
  return level and (level.LevelType == CS.LevelTypeE.roguelike or level.LevelType == CS.LevelTypeE.roguelikeCamp)
end

-- Leaves the dungeon. The next visit starts at the top.
function Dungeon.Leave()
  uiMgr:OpenWindow('QuestionWnd', true, {
    title = Text 'cellar.leave', text = Text 'cellar.over', yes = Text 'cellar.leave',
    act = function() Net.Send 'Client_Roguelike_Exit' end,
  })
end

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

local function listItems(loot)
  local names = {}
  for _, entry in ipairs(loot) do table.insert(names, ('%d × %s'):format(entry.num, Text('goods.' .. entry.prefab))) end
  return table.concat(names, ', ')
end

-- Shows how many of the room's enemies are left.
local function showRemainingEnemies(wnd)
  local room = game.LevelManager.WorldMap.CurRoom
  wnd:Show { aim = not room.AimFinish and room.AimTotal > 0 and { title = Text('cellar.left', room.AimNow, room.AimTotal) } }
end

-- Covers the screen while one room is removed and the next one is built.
local function coverRoomChanges(wnd)
  local curtain, map = wnd:Child 'dark', game.LevelManager.WorldMap
  curtain.Alpha = 0
  Task.Start(function()
    while not wnd.window.Disposed do
      local me = game.UnitManager.Self
      curtain.Alpha = map.Active and me and me.Alive and math.max(0, curtain.Alpha - 0.08) or 1
      curtain.Visible = curtain.Alpha > 0
      Task.Wait(0)
    end
  end)
end

-- The open dungeons that were announced to the player. The server saves this list and sends it before the window exists.
local announced = {}

Net.Listen('Server_InstanceUnlockTipmsg_Ntf', function(news) announced = news.info end)

local function announceDungeons()
  local known, isNew, list = {}, false, {}
  for _, tip in ipairs(announced) do known[tip.instance_id] = true end
  for _, kind in pairs(game.GameData.DugeonInfo.DugeonTypesLst) do
    for _, dungeon in pairs(kind.DugeonsLst) do
      local id = dungeon.StaticData.ID
      local opens = not known[id] and not dungeon.IsLocked
      if opens then News({ title = Text(dungeon.Name), note = Text 'dungeon.isOpen' }, 'unLock') end
      isNew = isNew or opens
      if known[id] or opens then table.insert(list, { id = id, instance_id = id, instance_level = 1 }) end
    end
  end
  announced = list
  if isNew then Net.Send('Client_Save_InstanceUnlockTipmsg_Req', { info = announced }) end
end

-- Notifies the player once that a pet follows them. The server reports the pet before the window exists.
local hasPet, petAnnounced = false, false

Net.Listen('Server_CavePets_Info', function() hasPet = true end)
Net.Listen('Server_EnterGame_res', function() hasPet, petAnnounced = false, false end)

local function announcePet()
  if hasPet and not petAnnounced then Notices.Show(Text 'cellar.pet') end
  petAnnounced = hasPet
end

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

-- Explains the dungeon on the first visit, after a moment to look around.
local function explainDungeon()
  if CS.Preferences.Has 'KnowsCellar' then return end
  CS.Preferences.Set('KnowsCellar', 1)
  queue:DispatchQueueEvent('EventNodeGuideWnd', 'cellar')
end

function Dungeon.HandleEvents(wnd)
  wnd:After(3, announceDungeons) -- by then, the game knows the player's progress
  -- Finishing a dungeon for the first time gives an extra reward.
  wnd:OnMessage('Server_Instance_Team_Instance_Info_Ntf', function(news)
    for _, dungeon in ipairs(news.instance_info) do
      if dungeon.reward_count > 0 then Net.Send('Client_Instance_Team_Get_Prize', { instid = dungeon.instance_id }) end
    end
    announceDungeons()
  end)
  wnd:OnMessage('Server_Instance_Team_Get_Prize', function(prize)
    for _, entry in ipairs(prize.FirstLoot) do
      local item = CS.DBManager.Getinstance():GetResitem_template(entry.id)
      local name = Text('goods.' .. item.Name)
      if entry.num > 1 then name = entry.num .. ' × ' .. name end
      queue:DispatchQueueEvent('EventNodeFirstGetItem', entry.id, item.Name, item.Icon, name)
    end
    Net.Send('Client_Get_Prize_Complete', { instid = prize.instid })
  end)
  if not Dungeon.IsInside() then return end
  local floor, runResult = 1, nil
  wnd:After(2, explainDungeon)
  DungeonCamp(wnd)
  Prices(wnd)
  -- The player has entered a new room with enemies.
  wnd:OnEvent('Roguelike_Full_Tips', function(specials)
    Notices.Show(Text 'cellar.shut')
    for _, special in pairs(specials) do Notices.Show(Text('cellar.env.' .. special)) end
  end)
  if game.LevelManager.LevelType == CS.LevelTypeE.roguelike then
    wnd:OnEvent('Roguelike_Aim_Changed', function() showRemainingEnemies(wnd) end)
    showRemainingEnemies(wnd)
    coverRoomChanges(wnd)
  end
  wnd:OnEvent('Roguelike_OnLevelClear', function() Notices.Show(Text 'cellar.won') end)
  wnd:After(1, announcePet)
  wnd:OnMessage('Server_CavePets_TaskLevel', function(pet)
    if pet.num > 0 then Notices.Show(Text('cellar.pet.braver', pet.num)) end
  end)
  wnd:OnMessage('Server_Instance_Team_Boss_Spawn_Ntf', function() Notices.Show(Text 'cellar.boss') end)
  wnd:OnMessage('Server_Instance_Team_Boss_Dead_Ntf', function(boss)
    local unit = game.UnitManager:GetUnitByObjName(boss.prefab)
    if unit then Notices.Show(Text('cellar.fallen', Text(unit.Data.Name))) end
  end)
  wnd:OnMessage('Server_Instance_Team_Boss_Drop', function(drop) Notices.Show(Text('cellar.drops', listItems(drop.SetLoot))) end)
  wnd:OnMessage('Server_Roguelike_Info', function(info)
    floor = info.cur_floor
    local isCamp = game.LevelManager.LevelType == CS.LevelTypeE.roguelikeCamp
    wnd:Show { hour = isCamp and Text 'camp.title' or Text('cellar.floor', floor) } -- instead of the time of day
    collectRewards(info)
  end)
  Net.Send 'Client_Roguelike_Info_Req'
  wnd:OnEvent('Roguelike_GoNextLevel', function()
    uiMgr:OpenWindow('QuestionWnd', true, {
      title = Text('cellar.floor', floor), text = Text 'cellar.next', yes = Text 'dungeon.enter',
      act = function() Net.Send('Client_Roguelike_Choose_Floor', { floor = floor }) end,
    })
  end)
  wnd:OnMessage('Server_Dungeon_End_Info', function(info) runResult = info end)
  wnd:OnMessage('Server_Roguelike_Total_Prize', function(reward)
    local prizes = {}
    for _, prize in ipairs(reward.list) do
      table.insert(prizes, { icon = itemTable:GetItem(prize.prefab).Icon, count = prize.num > 1 and prize.num or nil })
    end
    local killedEnemies = 0
    for _, member in ipairs(runResult.team_info) do killedEnemies = killedEnemies + member.killed end
    local properties = game.UnitManager.Self.Data.Prop
    uiMgr:OpenWindow('ResultWnd', true, {
      title = Text 'cellar.end', place = Text('cellar.floor', floor), prizes = prizes,
      stars = runResult.team_info[1].score, team = describeTeam(runResult.team_info),
      level = Text('cellar.grown', properties:GetPropUint(CS.ValueType.PropNewLevel, 1), reward.exp),
      growth = { properties:GetPropUint(CS.ValueType.PropExp, 0), properties:GetPropUint(CS.ValueType.PropExpLimit, 1) },
      facts = {
        { icon = 'ui://Common/mark-time', number = FormatMinutes(runResult.finish_time), title = Text 'cellar.time' },
        { icon = 'ui://Common/mark-boss', number = killedEnemies, title = Text 'cellar.beaten' },
      },
    })
  end)
end

return Dungeon
