-- Those who go together, as the server tells of them.

local Net = require 'Net'
local Notices = require 'Notices'
local Text = require 'Text'

local Team = { members = {}, health = {} }

local invitations = CS.TeamInviteHelper

local no <const>, yes <const>, toLeave <const> = 0, 1, 1

-- What the server says when it can't be.
local refusals <const> = { 'team.nobody', 'team.taken', 'team.full', 'team.no' }

local function me() return tonumber(CS.FriendsManager.GetInstance().CurrentUserID) end

-- Tells the game, which lets nobody be hit by those who go with him, and the windows.
local function set(id, members, master, isOpen, began)
  Team.id, Team.members, Team.master, Team.open, Team.began = id, members, master, isOpen or false, began
  local teammates = CS.GameApp.Instance.InteractionManager.MyTeammates
  teammates:Clear()
  for _, member in ipairs(members) do teammates:Add(member.role_base_info.role_id) end
  CS.GameApp.Instance:DispatchEvent('LevelMsg_OnTeamChanged')
end

Net.Hear('Server_Sync_Instance_Team', function(sync)
  set(sync.team.teamid, sync.team.role_id_list, sync.team.masterid, sync.team.is_auto_consent, sync.team.create_time)
end)

Net.Hear('Server_Instance_Team_Oper', function(answer)
  if answer.ret == 0 and answer.oper == toLeave then set(nil, {}) end
end)

Net.Hear('Server_Instance_Team_Kick_Member_Ntf', function()
  set(nil, {})
  Notices.Show(Text 'team.sentAway')
end)

Net.Hear('Server_Instance_Team_Member_Health_Ntf', function(news)
  local isNew = false
  for _, member in ipairs(news.member_health) do
    isNew = isNew or Team.health[member.memberid] ~= member.healthpercent
    Team.health[member.memberid] = member.healthpercent
  end
  if isNew then CS.GameApp.Instance:DispatchEvent('LevelMsg_OnTeamChanged') end
end)

Net.Hear('Server_Instance_Team_Invite_Rsp', function(answer)
  Notices.Show(Text(refusals[answer.ret] or 'team.asked'))
end)

Net.Hear('Server_Instance_Team_Invite_Ntf', function(invitation)
  local function reply(answer)
    Net.Send('Client_Instance_Team_Invite_Confirm_Req', { teamid = invitation.teamid, confirm = answer })
  end
  uiMgr:OpenWindow('QuestionWnd', true, {
    title = Text 'team.title', text = Text('team.invites', invitation.invitername), yes = Text 'team.join',
    act = function() reply(yes) end, refuse = function() reply(no) end,
  })
end)

Net.Hear('Server_Instance_Team_Invite_Confirm_Ntf', function(answer)
  invitations.SetInviteConfirm(answer.inviteename, answer.confirm == yes)
  Notices.Show(Text(answer.confirm == yes and 'team.comes' or 'team.wontCome', answer.inviteename))
end)

-- Who calls in the chat may be in another room.
local nobody <const> = 1

Net.Hear('Server_Instance_Team_Join_Apply_Rsp', function(answer)
  if answer.ret == 0 and answer.teamid == Team.id then return end
  Notices.Show(Text(answer.ret == nobody and 'team.elsewhere' or refusals[answer.ret] or 'team.wished'))
end)

Net.Hear('Server_Instance_Team_Join_Confirm_Ntf', function(answer)
  if answer.confirm ~= yes then Notices.Show(Text 'team.unwanted') end
end)

-- Each answer leads to the next one who waits.
local isAsking = false

local function askAbout(wishes)
  if isAsking then return end
  isAsking = true
  local card = wishes[1].role_base_info
  local function reply(answer)
    isAsking = false
    Net.Send('Client_Instance_Team_Join_Confirm_Req', { teamid = Team.id, applicantid = card.role_id, confirm = answer })
  end
  uiMgr:OpenWindow('QuestionWnd', true, {
    title = Text 'team.title', text = Text('team.wishes', card.name), yes = Text 'team.take',
    act = function() reply(yes) end, refuse = function() reply(no) end,
  })
end

Net.Hear('Server_Instance_Team_Join_Apply_Ntf', function(news) askAbout(news.applylist.apply_member_list) end)

function Team.Leads() return Team.master == me() end

function Team.Has(role)
  for _, member in ipairs(Team.members) do
    if member.role_base_info.role_id == role then return true end
  end
  return false
end

-- Who has been asked gets time to answer.
function Team.Invite(role, name)
  local seconds = invitations.GetPlayer(name).LastTime
  if seconds > 0 then
    Notices.Show(Text('team.waits', name, seconds))
    return
  end
  invitations.Invited(name)
  invitations.Save()
  Net.Send('Client_Instance_Team_Invite_Req', { teamid = Team.id, inviteeid = role })
end

-- Asks whether the player may come along.
function Team.Ask(id) Net.Send('Client_Instance_Team_Join_Apply_Req', { teamid = id }) end

function Team.SetOpen(isOpen)
  Net.Send('Client_Instance_Team_Join_Apply_Auto_Consent', { teamid = Team.id, isyes = isOpen })
end

-- Tells everybody that there is room for others.
function Team.Recruit()
  Net.Send('Client_Instance_Team_Recruit', { teamid = Team.id })
  CS.ChatManager.GetInstance():SendRecruitMessage(Team.id, #Team.members, Team.began)
end

function Team.SendAway(role) Net.Send('Client_Instance_Team_Kick_Member_Req', { teamid = Team.id, memberid = role }) end

function Team.LetLead(role) Net.Send('Client_Instance_Team_Transfer_Master', { teamid = Team.id, toroleid = role }) end

function Team.Leave() Net.Send('Client_Instance_Team_Oper', { teamid = Team.id, oper = toLeave }) end

-- Everybody but the player, as lists of people show them.
function Team.Mates()
  local mates = {}
  for _, member in ipairs(Team.members) do
    local card = member.role_base_info
    if card.role_id ~= me() then
      local health = Team.health[card.role_id] or 100
      table.insert(mates, {
        id = card.role_id, name = card.name, look = card, health = { health, 100 },
        state = not member.online and 'away' or health <= 0 and 'fallen' or 'here',
      })
    end
  end
  return mates
end

return Team
