-- The player's team.

local Window = require 'Window'
local Dungeon = require 'Dungeon'
local LoginFlow = require 'LoginFlow'
local Look = require 'Look'
local Notices = require 'Notices'
local Show = require 'Show'
local Team = require 'Team'
local Text = require 'Text'

local tables = CS.DBManager.Getinstance()

local TeamWnd = Window.Of 'Group'
TeamWnd.modal, TeamWnd.interrupts = true, true

-- The position of the feet on a member's card, and the scale of the figure.
local feet <const>, size <const> = 168, 34

-- The size of a team that has no dungeon yet.
local defaultSize <const> = 4

function TeamWnd:Init()
  self:OnClick('leave', function()
    Team.Leave()
    self:Close()
  end)
  self:OnClick('open', function() Team.SetOpen(self:Child('open').Selected) end)
  self:OnClick('recruit', function()
    Team.Recruit()
    Notices.Show(Text 'team.called')
  end)
  self:OnClick('find', function()
    self:Close()
    uiMgr:OpenWindow('FriendsWnd', true)
  end)
  for button, act in pairs {
    speak = Team.ToggleMicrophone, found = Team.Create, ask = Team.RequestToJoinAny, refuse = Team.RejectApplications,
    ready = Team.GetReady,
  } do
    self:OnClick(button, act)
  end
  self:OnClick('go', function() if Team.isStarting then Team.CancelStart() else Team.Start() end end)
  self:OnClick('way', function() self:OpenMenu(self:Child 'way', self:DungeonActions(), 'team.noWay') end)
  self:OnChoose('members', function(member, index)
    self.selectedIndex = index
    if member.state == 'free' then Team.FindCandidates() end
    if member.id and #Team.members > 0 then self:Menu(self:SelectedCard(), self:Actions(member.id)) end
  end)
  self:OnMessage('Server_Instance_Team_Open_Invite_Rsp', function(response) self:OfferCandidates(response.candidate) end)
  self:OnEvent('LevelMsg_OnTeamChanged', function() self:Shown() end)
  self:OnEvent('OnRefreshMemberInfoNotify', function() self:MarkVoices() end)
end

-- Returns the card that the player has clicked. All cards are created again when the team changes.
function TeamWnd:SelectedCard() return self:Child 'members':GetChildAt(self.selectedIndex - 1) end

-- Returns the actions for a member's menu. Leaders can disband the team from their own card.
function TeamWnd:Actions(member)
  local isMe = member == LoginFlow.CurrentRole().role_id
  local actions = {
    isMe and { title = Text 'team.speak', act = Team.ToggleMicrophone }
      or { title = Text 'team.hear', act = function() Team.ToggleMute(member) end },
  }
  if not Team.IsLeader() then return actions end
  if isMe then
    table.insert(actions, { title = Text 'team.disband', act = Team.Disband })
  else
    table.insert(actions, { title = Text 'guild.toPresident', act = function() Team.MakeLeader(member) end })
    table.insert(actions, { title = Text 'team.sendAway', act = function() Team.Kick(member) end })
  end
  return actions
end

-- Offers players for a free place, friends first.
function TeamWnd:OfferCandidates(candidates)
  local card = self.rows.members[self.selectedIndex]
  if not card or card.state ~= 'free' then return end -- the player may have clicked on another card meanwhile
  local actions = {}
  for _, candidate in ipairs(candidates) do
    table.insert(actions, { title = candidate.name, act = function() Team.Invite(candidate.roleid, candidate.name) end })
  end
  self:OpenMenu(self:SelectedCard(), actions, 'team.nobodyFree')
end

-- Opens a menu, or explains why there is none.
function TeamWnd:OpenMenu(beside, actions, explanation)
  if #actions > 0 then self:Menu(beside, actions) else Notices.Show(Text(explanation)) end
end

-- Returns the dungeons with enough room for the team.
function TeamWnd:DungeonActions()
  local actions = {}
  for _, kind in pairs(CS.GameApp.Instance.GameData.DugeonInfo.DugeonTypesLst) do
    for _, dungeon in pairs(kind.DugeonsLst) do
      if not dungeon.IsLocked and dungeon.StaticData.EnterMaxNum >= #Team.members then
        table.insert(actions, { title = Text(dungeon.Name), act = function() Team.ChooseDungeon(dungeon.StaticData.ID) end })
      end
    end
  end
  return actions
end

local function suppliesOf(member)
  local shown = {}
  for _, id in ipairs(member.supply_id) do
    local kind = tables:GetResitem_template(id)
    if kind then table.insert(shown, { icon = kind.Icon }) end
  end
  return shown
end

local function describeMember(member)
  local card = member.role_base_info
  return {
    id = card.role_id, name = card.name, look = card, supplies = suppliesOf(member),
    note = member.online and Text('team.level', card.level) or Text 'friends.away',
    state = not member.online and 'away' or Team.IsReady(member) and 'ready' or 'here',
    role = card.role_id == Team.master and 'leader',
  }
end

-- Returns what the leader's main button does. Players who are in a dungeon want to know whether their run ends.
local function startText()
  if Team.isStarting then return 'team.stay' end
  if Team.CountPlaying() > 0 then return 'team.goOn' end
  return Team.dungeon > 0 and Dungeon.IsInside() and 'team.goElsewhere' or 'team.go'
end

-- Without a character, the window only shows example data: see Example.lua.
function TeamWnd:Shown()
  local me, player = LoginFlow.CurrentRole(), CS.GameApp.Instance.UnitManager.Self
  if not me then return end
  local alone, members = #Team.members == 0, {}
  local dungeonRow = not alone and Team.dungeon > 0 and tables:GetRestranscript(Team.dungeon)
  local maxMembers = dungeonRow and dungeonRow.EnterMaxNum or defaultSize
  for index = 1, math.max(maxMembers, #Team.members) do
    local member = Team.members[index]
    members[index] = member and describeMember(member)
      or { name = '', note = alone and '' or Text 'team.room', state = 'free' }
  end
  if alone then members[1] = { name = me.name, look = me, note = player and Text('team.level', player.Level) or '', state = 'here' } end
  self:Draw {
    where = Team.isStarting and Text 'team.awaits' or dungeonRow and Text(dungeonRow.Name)
      or Text(alone and 'team.alone' or 'team.nowhere'),
    me = alone and 'alone' or Team.IsLeader() and 'leader' or 'member', open = Team.open, members = members,
  }
  self:Child('open').Enabled = Team.IsLeader()
  self:Child('go').Enabled = dungeonRow and Team.CountPlaying() < #Team.members or false
  local ownEntry = Team.Find(me.role_id)
  local isReady = ownEntry ~= nil and Team.IsReady(ownEntry)
  self:Child('ready').Enabled = not isReady
  self:Child('ready').Text = Text(isReady and 'team.isReady' or 'team.ready')
  self:Child('go').Text = Text(startText())
  self:MarkVoices()
  self:Show { recruit = not alone and Team.IsLeader() and #Team.members < maxMembers, refuse = Team.applications > 0 }
end

-- Marks the members who are speaking.
function TeamWnd:MarkVoices()
  for index, member in ipairs(self.rows.members or {}) do
    self:Child('members'):GetChildAt(index - 1):GetChild('speaks').Visible = member.id and Team.IsSpeaking(member.id) or false
  end
end

-- team.where: the dungeon; team.open: whether others may join; team.me: 'alone', 'leader' or 'member'
-- team.members: a card for each place; a free one has no look
function TeamWnd:Draw(team)
  self:Show { where = team.where, me = team.me }
  self:Child('open').Selected = team.open
  self:Fill('members', team.members, function(row, member)
    Show.Values(row, {
      title = member.name, note = member.note, state = member.state, role = member.role or 'member',
      supplies = member.supplies or {},
    })
    if member.look then Look.ShowFigure(row:GetChild 'stand.figure', member.look, feet, size) end
  end)
end

return TeamWnd
