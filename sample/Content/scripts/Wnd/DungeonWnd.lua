-- The dungeons, and what the player needs to enter them.

local Window = require 'Window'
local LoginFlow = require 'LoginFlow'
local Matchmaking = require 'Matchmaking'
local Net = require 'Net'
local Show = require 'Show'
local Team = require 'Team'
local Text = require 'Text'
local WormRide = require 'WormRide'

local DungeonWnd = Window.Of 'Dungeon'
DungeonWnd.modal = true

-- The advised level for each dungeon and difficulty: at this level, a player with a spear and armor can beat the boss.
local advised <const> = { { 5, 8, 12, 16 }, { 12, 16, 20 }, { 5, 8, 12 }, { 5, 8 } }

-- Some dungeons are only open at certain times. The game shows this text beside them.
replace('DugeonInfo', 'GetTimingContent', function(_, now, openingTime)
  local minutes = math.ceil((openingTime - now) / 60)
  return minutes > 0 and Text('dungeon.opensIn', minutes // 60, minutes % 60) or Text 'dungeon.closed'
end)

function DungeonWnd:Init()
  self:OnClick('enter', function()
    self:Close()
    uiMgr:CloseWindow('MapWnd', true, true)
    if #Team.members > 1 and not self.dungeon.forOne then return Team.EnterDungeon(self.dungeon.id, self.level) end
    WormRide.Start(function() LoginFlow.EnterDungeon(self.dungeon.id, self.level) end)
  end)
  self:OnClick('match', function()
    if Matchmaking.isWaiting then Matchmaking.Stop() else Matchmaking.Start(self.dungeon.id, self.level) end
  end)
  self:OnClick('worm', function()
    local request = self.dungeon.worm.secondsLeft and 'Client_Get_CleanUp_Instance_Reward_Req' or 'Client_CleanUp_Instance_Req'
    Net.Send(request, { instid = self.dungeon.id })
  end)
  self:OnChoose('dungeons', function(dungeon, index)
    self.selectedIndex = index
    self:ShowDungeon(dungeon)
  end)
  self:OnChoose('levels', function(level)
    self.level = level.level
    local facts = { table.unpack(self.dungeon.facts or {}) }
    if level.advised then table.insert(facts, { icon = 'ui://Common/mark-sword', title = Text('dungeon.advised', level.advised) }) end
    self:Show { facts = facts }
  end)
  self:OnMessage('Server_Match_Ntf', function() self:ShowMatch() end)
  self:OnMessage('Server_Instance_Team_Instance_Info_Ntf', function() self:Shown() end)
  self:OnEvent('LevelMsg_OnTeamChanged', function() self:Shown() end)
end

local function serverInfo() return CS.GameApp.Instance.GameData.DugeonInfo.ServerDungeonInfo end

local function stateOf(dungeonId)
  for _, dungeon in pairs(serverInfo() and serverInfo().InstanceInfo or {}) do
    if dungeon.InstanceId == dungeonId then return dungeon end
  end
end

-- The player can send a worm to a finished dungeon, and it brings back items. Returns nil for other dungeons. secondsLeft: until the worm
-- is back; nil if it wasn't sent
local function wormFor(state)
  if not state or not state.IsPass then return end
  for _, worm in pairs(serverInfo().CleanUpInfo) do
    if worm.InstanceId == state.InstanceId then return { secondsLeft = worm.LeftTime } end
  end
  return {}
end

-- Returns images of the rewards that the server has listed.
local function rewardsOf(dungeonId)
  local prizes = {}
  for _, loot in pairs(serverInfo() and serverInfo().InstanceLootConfig or {}) do
    if loot.InstanceId == dungeonId then
      for _, id in pairs(loot.ItemIds) do
        table.insert(prizes, { icon = CS.DBManager.Getinstance():GetResitem_template(id).Icon })
      end
    end
  end
  return prizes
end

-- Returns a dungeon with its difficulties and everything that the player still needs.
local function describeDungeon(dungeon)
  local locked, row = dungeon.IsLocked, dungeon.StaticData
  local state = stateOf(row.ID)
  local forOne = row.EnterMaxNum == 1
  local people = forOne and Text 'dungeon.alone' or Text('dungeon.people', row.EnterMinxNum, row.EnterMaxNum)
  local isLed = not forOne and #Team.members > 1 and not Team.IsLeader()
  local levels, reason = {}, locked and dungeon.LockedReason or isLed and Text 'team.led' or nil
  for _, level in pairs(dungeon.LevelInfoes) do
    local closed = locked or not level.IsUnlock
    local name = Text('dungeon.level.' .. level.Level)
    table.insert(levels, { name = name, level = level.Level, closed = closed, advised = (advised[row.ID] or {})[level.Level] })
    if closed and not reason then reason = Text('dungeon.levelOpens', name, level.UnlockLevel) end
  end
  return {
    id = row.ID, forOne = forOne, level = state and state.CurrentDifficulty or 1, worm = wormFor(state), prizes = rewardsOf(row.ID),
    name = Text(dungeon.Name), text = Text(dungeon.Descript), icon = row.ChooseEventImage,
    state = locked and 'locked' or 'open', note = locked and dungeon.LockedReason or people,
    why = reason, facts = { { icon = 'ui://Common/mark-friends', title = people } }, levels = levels,
    withOthers = not locked and dungeon.IsMultiMode, isLed = isLed,
  }
end

-- Without a player in the world, the window waits for example data. wanted: the id of the dungeon to select.
-- Without it, the selection doesn't change.
function DungeonWnd:Shown(wanted)
  if not CS.GameApp.Instance.LevelManager then return end
  local dungeons = {}
  for _, kind in pairs(CS.GameApp.Instance.GameData.DugeonInfo.DugeonTypesLst) do
    for _, dungeon in pairs(kind.DugeonsLst) do
      table.insert(dungeons, describeDungeon(dungeon))
      if dungeon.StaticData.ID == wanted then self.selectedIndex = #dungeons end
    end
  end
  self:Draw(dungeons)
end

function DungeonWnd:Draw(dungeons)
  self:Fill('dungeons', dungeons, function(row, dungeon)
    Show.Values(row, { title = dungeon.name, note = dungeon.note, icon = dungeon.icon, state = dungeon.state })
  end)
  self:Choose('dungeons', self.selectedIndex or 1)
end

function DungeonWnd:ShowDungeon(dungeon)
  -- Keeps the chosen difficulty when the server updates the dungeon.
  local isSame = self.dungeon and dungeon.id and self.dungeon.id == dungeon.id
  local level = isSame and self.level or dungeon.level or 1
  self.dungeon = dungeon
  self:Show {
    state = dungeon.state, name = dungeon.name, text = dungeon.text or '', facts = dungeon.facts or {},
    won = dungeon.prizes ~= nil, prizes = dungeon.prizes or {}, why = dungeon.why or '',
  }
  self:Child('enter').Enabled = dungeon.state == 'open' and not dungeon.isLed
  local secondsLeft = dungeon.worm and dungeon.worm.secondsLeft
  self:Show { worm = dungeon.worm ~= nil and {
    title = not secondsLeft and Text 'dungeon.send' or secondsLeft > 0 and Text('dungeon.away', math.ceil(secondsLeft / 60))
      or Text 'dungeon.unload',
  } }
  self:Child('worm').Enabled = not secondsLeft or secondsLeft == 0
  self:Fill('levels', dungeon.levels or {}, function(row, level)
    row.Text = level.name
    row.Enabled = not level.closed
  end)
  if dungeon.levels then self:Choose('levels', level) end
  self:ShowMatch()
end

function DungeonWnd:ShowMatch()
  self:Show { match = self.dungeon.withOthers and { title = Text(Matchmaking.isWaiting and 'match.stop' or 'match.start') } or false }
end

return DungeonWnd
