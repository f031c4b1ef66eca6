-- The player's team.

local Window = require 'Window'
local LoginFlow = require 'LoginFlow'
local Look = require 'Look'
local Notices = require 'Notices'
local Show = require 'Show'
local Team = require 'Team'
local Text = require 'Text'
local Items = require 'Items'

local tables = CS.DBManager.Getinstance()

local TeamWnd = Window.Of 'Group'
TeamWnd.modal = true

-- The position of the feet on a member's card, and the window's units for one of the figure's.
local feet <const>, size <const> = 168, 34

local places <const>, supplies <const> = 4, 3

-- The maximum number of names in the menu.
local offered <const> = 15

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
  for button, act in pairs { speak = Team.Speak, found = Team.Found, ask = Team.AskAll, refuse = Team.RefuseAll } do
    self:OnClick(button, act)
  end
  self:OnClick('go', function() if Team.leaves then Team.Stay() else Team.SetOut() end end)
  self:OnClick('ready', function() Team.GetReady(self:AtHand()) end)
  self:OnClick('way', function() self:Ask(self:Child 'way', self:Ways(), 'team.noWay') end)
  self:OnChoose('members', function(member, place)
    self.place = place
    if member.state == 'free' then Team.FindOthers() end
    if member.id and #Team.members > 0 then self:Menu(self:Chosen(), self:Actions(member.id)) end
  end)
  self:OnMessage('Server_Instance_Team_Open_Invite_Rsp', function(answer) self:Offer(answer.candidate) end)
  self:OnEvent('LevelMsg_OnTeamChanged', function() self:Shown() end)
  self:OnEvent('OnRefreshMemberInfoNotify', function() self:MarkVoices() end)
end

-- Returns the card that the player has clicked. All cards are created again when the team changes.
function TeamWnd:Chosen() return self:Child 'members':GetChildAt(self.place - 1) end

-- Returns the actions for a member's menu. On the leader's own card, they are for the whole team.
function TeamWnd:Actions(member)
  local isMe = member == LoginFlow.Role().role_id
  local actions = { isMe and { title = Text 'team.speak', act = Team.Speak } or { title = Text 'team.hear', act = function() Team.Hear(member) end } }
  if not Team.Leads() then return actions end
  if isMe then
    table.insert(actions, { title = Text 'team.disband', act = Team.Disband })
  else
    table.insert(actions, { title = Text 'guild.toPresident', act = function() Team.LetLead(member) end })
    table.insert(actions, { title = Text 'team.sendAway', act = function() Team.SendAway(member) end })
  end
  return actions
end

-- Offers players for a free place, friends first. All others can be invited from the window of friends.
function TeamWnd:Offer(candidates)
  local place = self.rows.members[self.place]
  if not place or place.state ~= 'free' then return end -- the player may have clicked on another card meanwhile
  local actions = {}
  for _, one in ipairs { table.unpack(candidates, 1, offered) } do
    table.insert(actions, { title = one.name, act = function() Team.Invite(one.roleid, one.name) end })
  end
  self:Ask(self:Chosen(), actions, 'team.nobodyFree')
end

-- Opens a menu, or explains why there is none.
function TeamWnd:Ask(beside, actions, otherwise)
  if #actions > 0 then self:Menu(beside, actions) else Notices.Show(Text(otherwise)) end
end

-- Returns the dungeons with enough room for the team.
function TeamWnd:Ways()
  local actions = {}
  for _, kind in pairs(CS.GameApp.Instance.GameData.DugeonInfo.DugeonTypesLst) do
    for _, dungeon in pairs(kind.DugeonsLst) do
      if not dungeon.IsLocked and dungeon.StaticData.EnterMaxNum >= #Team.members then
        table.insert(actions, { title = Text(dungeon.Name), act = function() Team.ChooseWay(dungeon.StaticData.ID) end })
      end
    end
  end
  return actions
end

-- Returns the items in the first slots. The other members see them.
function TeamWnd:AtHand()
  local found = {}
  for _, place in ipairs(Items.Own()) do
    if place.id and #found < supplies then table.insert(found, place.order) end
  end
  return found
end

local function suppliesOf(member)
  local shown = {}
  for place = 1, supplies do
    local kind = member.supply_id[place] and tables:GetResitem_template(member.supply_id[place])
    shown[place] = kind and { icon = kind.Icon } or {}
  end
  return shown
end

local function describe(member)
  local card = member.role_base_info
  return {
    id = card.role_id, name = card.name, look = card, supplies = suppliesOf(member),
    note = member.online and Text('team.level', card.level) or Text 'friends.away',
    state = not member.online and 'away' or Team.IsReady(member) and 'ready' or 'here',
    role = card.role_id == Team.master and 'leader',
  }
end

-- Without a player in the world, the window waits for example data.
function TeamWnd:Shown()
  local me, player = LoginFlow.Role(), CS.GameApp.Instance.UnitManager.Self
  if not me then return end
  local alone, members = #Team.members == 0, {}
  local way = not alone and Team.dungeon > 0 and tables:GetRestranscript(Team.dungeon)
  local most = way and way.EnterMaxNum or places
  for place = 1, math.max(most, #Team.members) do
    local member = Team.members[place]
    members[place] = member and describe(member)
      or { name = '', note = alone and '' or Text 'team.room', state = 'free' }
  end
  if alone then members[1] = { name = me.name, look = me, note = player and Text('team.level', player.Level) or '', state = 'here' } end
  self:Draw {
    where = way and Text(way.Name) or Text(alone and 'team.alone' or 'team.nowhere'),
    me = alone and 'alone' or Team.Leads() and 'leader' or 'member', open = Team.open, members = members,
  }
  self:Child('open').Enabled = Team.Leads()
  self:Child('go').Enabled = way and true or false
  local mine = Team.Find(me.role_id)
  local isReady = mine ~= nil and Team.IsReady(mine)
  self:Child('ready').Enabled = not isReady
  self:Child('ready').Text = Text(isReady and 'team.isReady' or 'team.ready')
  self:Child('go').Text = Text(Team.leaves and 'team.stay' or 'team.go')
  self:MarkVoices()
  self:Show { recruit = not alone and Team.Leads() and #Team.members < most, refuse = Team.wishes > 0 }
end

-- Marks the members who are speaking.
function TeamWnd:MarkVoices()
  for place, member in ipairs(self.rows.members or {}) do
    self:Child('members'):GetChildAt(place - 1):GetChild('speaks').Visible = member.id and Team.Speaks(member.id) or false
  end
end

-- team: its dungeon, whether others may join, the player's role in it, and the members. A free place has no look.
function TeamWnd:Draw(team)
  self:Show { where = team.where, me = team.me }
  self:Child('open').Selected = team.open
  self:Fill('members', team.members, function(row, member)
    Show.Values(row, {
      title = member.name, note = member.note, state = member.state, role = member.role or 'member',
      supplies = member.supplies or {},
    })
    if member.look then Look.Stand(row:GetChild 'stand.figure', member.look, feet, size) end
  end)
end

return TeamWnd
