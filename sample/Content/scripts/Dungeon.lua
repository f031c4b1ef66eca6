-- The dungeon in the main window: enemies that are left, the next floor, and the result at the end.

local DungeonCamp = require 'DungeonCamp'
local FormatMinutes = require 'FormatMinutes'
local Net = require 'Net'
local News = require 'News'
local Notices = require 'Notices'
local Prices = require 'Prices'
local Task = require 'Task'
local Text = require 'Text'

local game, queue = CS.GameApp.Instance, CS.EventManager.Instance
local things = CS.DBManager.Getinstance():GetResitem_templateList()

local Dungeon = {}

function Dungeon.IsThere()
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
local function read(team)
  local most = 0
  for _, one in ipairs(team) do most = math.max(most, one.killed) end
  local fighters = {}
  for _, one in ipairs(team) do
    local unit = game.UnitManager:GetUnitByUserId(one.playerUUID)
    if unit then
      table.insert(fighters, {
        id = one.playerUUID, name = unit.Data.Name, unit = unit, note = Text('cellar.fought', one.killed),
        best = #team > 1 and most > 0 and one.killed == most, isMe = unit == game.UnitManager.Self,
      })
    end
  end
  return fighters
end

local function listOf(goods)
  local names = {}
  for _, good in ipairs(goods) do table.insert(names, ('%d × %s'):format(good.num, Text('goods.' .. good.prefab))) end
  return table.concat(names, ', ')
end

-- Shows how many of the room's enemies are left.
local function showAim(wnd)
  local room = game.LevelManager.WorldMap.CurRoom
  wnd:Show { aim = not room.AimFinish and room.AimTotal > 0 and { title = Text('cellar.left', room.AimNow, room.AimTotal) } }
end

-- Covers the screen while one room is removed and the next one is built.
local function hideChanges(wnd)
  local dark, map = wnd:Child 'dark', game.LevelManager.WorldMap
  dark.Alpha = 0
  Task.Start(function()
    while not wnd.window.Disposed do
      local me = game.UnitManager.Self
      dark.Alpha = map.Active and me and me.Alive and math.max(0, dark.Alpha - 0.08) or 1
      dark.Visible = dark.Alpha > 0
      Task.Wait(0)
    end
  end)
end

-- The open dungeons that the player has been told about. The server saves this list and sends it before the window exists.
local tips = {}

Net.Listen('Server_InstanceUnlockTipmsg_Ntf', function(news) tips = news.info end)

local function tellOpen()
  local known, isNew, list = {}, false, {}
  for _, tip in ipairs(tips) do known[tip.instance_id] = true end
  for _, kind in pairs(game.GameData.DugeonInfo.DugeonTypesLst) do
    for _, dungeon in pairs(kind.DugeonsLst) do
      local id = dungeon.StaticData.ID
      local opens = not known[id] and not dungeon.IsLocked
      if opens then News({ title = Text(dungeon.Name), note = Text 'dungeon.isOpen' }, 'unLock') end
      isNew = isNew or opens
      if known[id] or opens then table.insert(list, { id = id, instance_id = id, instance_level = 1 }) end
    end
  end
  tips = list
  if isNew then Net.Send('Client_Save_InstanceUnlockTipmsg_Req', { info = tips }) end
end

-- Tells the player once that a pet comes along. The server reports the pet before the window exists.
local hasPet, knowsPet = false, false

Net.Listen('Server_CavePets_Info', function() hasPet = true end)
Net.Listen('Server_EnterGame_res', function() hasPet, knowsPet = false, false end)

local function tellPet()
  if hasPet and not knowsPet then Notices.Show(Text 'cellar.pet') end
  knowsPet = hasPet
end

-- The status of a reward that the player can take: for finished floors, and for the first boss of a month.
local waits <const> = 1

local function takePrizes(info)
  for _, done in ipairs(info.floor_info_list) do
    if done.prize_flag == waits then Net.Send('Client_Get_Roguelike_Travel_Prize', { floor = done.floor }) end
  end
  if info.battle_season_prize == waits then
    Notices.Show(Text 'cellar.month')
    Net.Send 'Client_Roguelike_Get_Battle_Season_Prize'
  end
end

-- Explains the dungeon on the first visit, after a moment to look around.
local function explain()
  if CS.Preferences.Has 'KnowsCellar' then return end
  CS.Preferences.Set('KnowsCellar', 1)
  queue:DispatchQueueEvent('EventNodeGuideWnd', 'cellar')
end

function Dungeon.Listen(wnd)
  wnd:Every(3, tellOpen, 1) -- by then, the game knows the player's progress
  -- Finishing a dungeon for the first time gives an extra reward.
  wnd:OnMessage('Server_Instance_Team_Instance_Info_Ntf', function(news)
    for _, dungeon in ipairs(news.instance_info) do
      if dungeon.reward_count > 0 then Net.Send('Client_Instance_Team_Get_Prize', { instid = dungeon.instance_id }) end
    end
    wnd:Every(0, tellOpen, 1) -- the game handles the message after the scripts
  end)
  wnd:OnMessage('Server_Instance_Team_Get_Prize', function(prize)
    for _, good in ipairs(prize.FirstLoot) do
      local item = CS.DBManager.Getinstance():GetResitem_template(good.id)
      local name = Text('goods.' .. item.Name)
      queue:DispatchQueueEvent('EventNodeFirstGetItem', good.id, item.Name, item.Icon, good.num > 1 and good.num .. ' × ' .. name or name)
    end
    Net.Send('Client_Get_Prize_Complete', { instid = prize.instid })
  end)
  if not Dungeon.IsThere() then return end
  local floor, run = 1, nil
  wnd:Every(2, explain, 1)
  DungeonCamp(wnd)
  Prices(wnd)
  wnd:OnEvent('Roguelike_Full_Tips', function(specials)
    Notices.Show(Text 'cellar.shut')
    for _, special in pairs(specials) do Notices.Show(Text('cellar.env.' .. special)) end
  end)
  if game.LevelManager.LevelType == CS.LevelTypeE.roguelike then
    wnd:OnEvent('Roguelike_Aim_Changed', function() showAim(wnd) end)
    showAim(wnd)
    hideChanges(wnd)
  end
  wnd:OnEvent('Roguelike_OnLevelClear', function() Notices.Show(Text 'cellar.won') end)
  wnd:Every(1, tellPet, 1)
  wnd:OnMessage('Server_CavePets_TaskLevel', function(pet)
    if pet.num > 0 then Notices.Show(Text('cellar.pet.braver', pet.num)) end
  end)
  wnd:OnMessage('Server_Instance_Team_Boss_Spawn_Ntf', function() Notices.Show(Text 'cellar.boss') end)
  wnd:OnMessage('Server_Instance_Team_Boss_Dead_Ntf', function(boss)
    local unit = game.UnitManager:GetUnitByObjName(boss.prefab)
    if unit then Notices.Show(Text('cellar.fallen', Text(unit.Data.Name))) end
  end)
  wnd:OnMessage('Server_Instance_Team_Boss_Drop', function(drop) Notices.Show(Text('cellar.drops', listOf(drop.SetLoot))) end)
  wnd:OnMessage('Server_Roguelike_Info', function(info)
    floor = info.cur_floor
    local rests = game.LevelManager.LevelType == CS.LevelTypeE.roguelikeCamp
    wnd:Show { hour = rests and Text 'camp.title' or Text('cellar.floor', floor) }
    takePrizes(info)
  end)
  Net.Send 'Client_Roguelike_Info_Req'
  wnd:OnEvent('Roguelike_GoNextLevel', function()
    uiMgr:OpenWindow('QuestionWnd', true, {
      title = Text('cellar.floor', floor), text = Text 'cellar.next', yes = Text 'dungeon.enter',
      act = function() Net.Send('Client_Roguelike_Choose_Floor', { floor = floor }) end,
    })
  end)
  wnd:OnMessage('Server_Dungeon_End_Info', function(info) run = info end)
  wnd:OnMessage('Server_Roguelike_Total_Prize', function(won)
    local prizes = {}
    for _, prize in ipairs(won.list) do
      table.insert(prizes, { icon = things:GetItem(prize.prefab).Icon, count = prize.num > 1 and prize.num or nil })
    end
    local beaten = 0
    for _, one in ipairs(run.team_info) do beaten = beaten + one.killed end
    local mine = game.UnitManager.Self.Data.Prop
    uiMgr:OpenWindow('ResultWnd', true, {
      title = Text 'cellar.end', place = Text('cellar.floor', floor), prizes = prizes,
      stars = run.team_info[1].score, team = read(run.team_info),
      level = Text('cellar.grown', mine:GetPropUint(CS.ValueType.PropNewLevel, 1), won.exp),
      growth = { mine:GetPropUint(CS.ValueType.PropExp, 0), mine:GetPropUint(CS.ValueType.PropExpLimit, 1) },
      facts = {
        { icon = 'ui://Common/mark-time', number = FormatMinutes(run.finish_time), title = Text 'cellar.time' },
        { icon = 'ui://Common/mark-boss', number = beaten, title = Text 'cellar.beaten' },
      },
    })
  end)
end

return Dungeon
