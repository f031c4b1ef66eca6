-- Those who go together.

local Window = require 'Window'
local Look = require 'Look'
local Notices = require 'Notices'
local Show = require 'Show'
local Team = require 'Team'
local Text = require 'Text'

local TeamWnd = Window.Of 'Group'
TeamWnd.modal = true

-- Where feet stand on a member's card, and so many of the window's units for one of the figure's.
local feet <const>, size <const> = 168, 34

local places <const> = 4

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
  local function find()
    self:Close()
    uiMgr:OpenWindow('FriendsWnd', true)
  end
  self:OnClick('find', find)
  self:OnChoose('members', function(member)
    if member.state == 'free' then find() end
    if not member.id or member.id == Team.master or not Team.Leads() then return end
    self:Menu(self:Child 'members':GetChildAt(self:Child 'members'.SelectedIndex), {
      { title = Text 'guild.toPresident', act = function() Team.LetLead(member.id) end },
      { title = Text 'team.sendAway', act = function() Team.SendAway(member.id) end },
    })
  end)
  self:Hear('LevelMsg_OnTeamChanged', function() self:Shown() end)
end

function TeamWnd:Shown()
  if #Team.members == 0 then return end
  local members = {}
  for place = 1, places do
    local member = Team.members[place]
    local card = member and member.role_base_info
    members[place] = not card and { name = '', note = Text 'team.room', state = 'free' } or {
      id = card.role_id, name = card.name, look = card, note = Text('team.level', card.level),
      state = member.online and 'here' or 'away', role = card.role_id == Team.master and 'leader',
    }
  end
  self:Draw { where = Text 'map.valley', me = Team.Leads() and 'leader' or 'member', open = Team.open, members = members }
  self:Child('open').Touchable = Team.Leads()
  self:Show { recruit = Team.Leads() and #Team.members < places, go = false, ready = false } -- everybody goes underground alone
end

-- team: where it goes, whether others may join, what I am in it, and its members; a place that is free has no look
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
