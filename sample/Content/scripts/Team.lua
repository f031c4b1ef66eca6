-- Those who go together, as the server tells of them.

local Invite = require 'Invitations'
local LoginFlow = require 'LoginFlow'
local Net = require 'Net'
local Notices = require 'Notices'
local Text = require 'Text'

-- wishes: so many wait for an answer whether they may come along
-- leaves: the leader has said that they set out, and they do as soon as all are ready
-- live: where they talk, which only members hear of
local Team = { members = {}, health = {}, wishes = 0, leaves = false }

local invitations = CS.TeamInviteHelper

-- Those who go together can talk live.
local voices = CS.ChatVoiceManager.Instance

local no <const>, yes <const>, ready <const> = 0, 1, 1

-- As the server numbers channels: where a team talks live.
local liveTalk <const> = 20

-- What a member can ask for; the last two are the leader's.
local toLeave <const>, toDisband <const>, toStart <const> = 1, 2, 3

-- What the server says when it can't be.
local refusals <const> = { 'team.nobody', 'team.taken', 'team.full', 'team.no', [6] = 'team.tooMany' }
local notReady <const> = 5

-- Hears what the others say live. The service has to know the player before.
function Team.Listen()
  if #Team.members > 0 and Team.live then voices:InitChatVoice(Team.live) else voices:ExitRoom() end
end

local function me() return tonumber(CS.FriendsManager.GetInstance().CurrentUserID) end

-- Whether the player needn't wait for anybody. Nobody is ready for a way that has only just been chosen.
local function areReady(isNewWay)
  for _, member in ipairs(Team.members) do
    if member.online and member.role_base_info.role_id ~= me() and (isNewWay or not Team.IsReady(member)) then return false end
  end
  return true
end

local function start()
  Team.leaves = false
  Net.Send('Client_Instance_Team_Oper', { teamid = Team.id, oper = toStart })
end

-- Who isn't ready is asked to get ready, and then all set out.
local function await()
  Team.leaves = true
  Net.Send('Client_Instance_Team_Notify_Member_Prepare_Req', { teamid = Team.id })
  Notices.Show(Text 'team.awaits')
  uiMgr:OpenWindow('TeamWnd', true)
  CS.GameApp.Instance:DispatchEvent('LevelMsg_OnTeamChanged')
end

local function goOn()
  if Team.leaves and areReady() then start() end
end

-- Tells the game, which lets nobody be hit by those who go with him, and the windows.
local function set(team)
  Team.leaves = Team.leaves and team.teamid == Team.id and team.masterid == me()
  Team.id, Team.members, Team.master, Team.began = team.teamid, team.role_id_list, team.masterid, team.create_time
  Team.open, Team.dungeon, Team.difficulty = team.is_auto_consent, team.type, team.difficulty
  local teammates = CS.GameApp.Instance.InteractionManager.MyTeammates
  teammates:Clear()
  for _, member in ipairs(Team.members) do
    local role = member.role_base_info.role_id
    teammates:Add(role)
    if role ~= me() then CS.FriendsManager.GetInstance():AddRecentTeam(role) end
  end
  if not Team.Leads() then Team.wishes = 0 end
  Team.Listen()
  goOn()
  CS.GameApp.Instance:DispatchEvent('LevelMsg_OnTeamChanged')
end

-- How loud the others are; 0.5: as loud as they speak.
function Team.Volume() return CS.Preferences.GetFloat('VoiceVolume', 0.5) end

function Team.SetVolume(volume)
  CS.Preferences.Set('VoiceVolume', volume)
  voices:SetSpeakerVolume(volume)
end

voices:SetSpeakerVolume(Team.Volume())

-- Whether a member is heard by the others.
function Team.Speaks(member) return voices:IsSpeaking(('%d'):format(member)) end

-- The first call lets the others hear the player, and the next one no longer does.
function Team.Speak()
  if voices.curRoomID == '' then return Notices.Show(Text 'team.mute') end
  local speaks = not Team.Speaks(me())
  Notices.Show(Text(not voices:OnMicrophone(speaks) and 'chat.mute' or speaks and 'team.heard' or 'team.unheard'))
end

-- Hears what a member says live no longer, or again.
function Team.Hear(member)
  for id, info in pairs(voices.membersDic) do
    if id == ('%d'):format(member) then
      voices:OnChangeOtherMicrophone(info)
      return Notices.Show(Text(info.isMircophone and 'team.blocked' or 'team.unblocked'))
    end
  end
  Notices.Show(Text 'team.noVoice')
end

local function leave()
  Team.live = nil
  set { role_id_list = {} }
end

-- Another role is in no team yet.
Net.Listen('Server_EnterGame_res', leave)

Net.Listen('Server_Sync_Instance_Team', function(sync) set(sync.team) end)

Net.Listen('Server_Channel_Info', function(news)
  if news.channel_info.ctype ~= liveTalk then return end
  Team.live = news.operator == 0 and news.channel_info.cid or nil
  Team.Listen()
end)

Net.Listen('Server_Instance_Team_Oper', function(answer)
  if answer.ret == notReady then
    await() -- somebody is on the way to another room
  elseif answer.ret ~= 0 then
    Notices.Show(Text(refusals[answer.ret]))
  elseif answer.oper == toLeave then
    leave()
  end
end)

for _, answer in ipairs {
  'Server_Create_Instance_Team', 'Server_Instance_Team_Change_Instance_Rsp', 'Server_Instance_Team_Join_Confirm_Rsp',
  'Server_Instance_Team_Transfer_Master', 'Server_Instance_Team_Kick_Member_Rsp',
} do
  Net.Listen(answer, function(result)
    if result.ret ~= 0 and result.confirm ~= no then Notices.Show(Text(refusals[result.ret])) end
  end)
end

Net.Listen('Server_Instance_Team_Kick_Member_Ntf', function()
  leave()
  Notices.Show(Text 'team.sentAway')
end)

Net.Listen('Server_Instance_Team_Notify_Member_Prepare_Ntf', function()
  Notices.Show(Text 'team.getReady')
  uiMgr:OpenWindow('TeamWnd', true)
end)

-- All go where their leader goes.
Net.Listen('Server_Instance_Team_Notify_Enter', function(way) LoginFlow.GoDown(nil, nil, way.roomid) end)

Net.Listen('Server_Instance_Team_Member_Health_Ntf', function(news)
  local isNew = false
  for _, member in ipairs(news.member_health) do
    isNew = isNew or Team.health[member.memberid] ~= member.healthpercent
    Team.health[member.memberid] = member.healthpercent
  end
  if isNew then CS.GameApp.Instance:DispatchEvent('LevelMsg_OnTeamHealthChanged') end
end)

Net.Listen('Server_Instance_Team_Invite_Rsp', function(answer)
  Notices.Show(Text(refusals[answer.ret] or 'team.asked'))
end)

Net.Listen('Server_Instance_Team_Invite_Ntf', function(invitation)
  local function reply(answer)
    Net.Send('Client_Instance_Team_Invite_Confirm_Req', { teamid = invitation.teamid, confirm = answer })
  end
  Invite {
    title = Text 'team.title', text = Text('team.invites', invitation.invitername), yes = Text 'team.join',
    from = invitation.inviterid, id = 'team ' .. invitation.teamid, act = function() reply(yes) end, refuse = function() reply(no) end,
  }
end)

Net.Listen('Server_Instance_Team_Invite_Confirm_Ntf', function(answer)
  invitations.SetInviteConfirm(answer.inviteename, answer.confirm == yes)
  Notices.Keep(Text(answer.confirm == yes and 'team.comes' or 'team.wontCome', answer.inviteename))
  goOn() -- he may have been the last one who wasn't ready
end)

-- Who has invited the player, or called in the chat, may have gone since.
local nobody <const> = 1

Net.Listen('Server_Instance_Team_Invite_Confirm_Rsp', function(answer)
  if answer.ret ~= 0 and answer.confirm == yes then Notices.Show(Text(answer.ret == nobody and 'team.gone' or refusals[answer.ret])) end
end)

Net.Listen('Server_Instance_Team_Join_Apply_Rsp', function(answer)
  if answer.ret == 0 and answer.teamid == Team.id then return end
  local missing = answer.teamid == '' and 'team.none' or 'team.gone'
  Notices.Show(Text(answer.ret == nobody and missing or refusals[answer.ret] or 'team.wished'))
end)

Net.Listen('Server_Instance_Team_Join_Confirm_Ntf', function(answer)
  if answer.confirm ~= yes then Notices.Keep(Text 'team.unwanted') end
end)

-- Each answer leads to the next one who waits.
local function askAbout(wishes)
  if not wishes[1] then return end
  local card = wishes[1].role_base_info
  local function reply(answer)
    Team.wishes = 0 -- unless others wait
    Net.Send('Client_Instance_Team_Join_Confirm_Req', { teamid = Team.id, applicantid = card.role_id, confirm = answer })
  end
  Invite {
    title = Text 'team.title', text = Text('team.wishes', card.name), yes = Text 'team.take',
    from = card.role_id, id = 'wish ' .. card.role_id, act = function() reply(yes) end, refuse = function() reply(no) end,
  }
end

local function count(news)
  Team.wishes = #news.applylist.apply_member_list
  CS.GameApp.Instance:DispatchEvent('LevelMsg_OnTeamChanged')
end

Net.Listen('Server_Instance_Team_Join_Apply_Ntf', function(news)
  count(news)
  askAbout(news.applylist.apply_member_list)
end)

Net.Listen('Server_Instance_Team_Clear_Join_Apply_List_Ntf', count)

function Team.Leads() return Team.master ~= nil and Team.master == me() end

function Team.Find(role)
  for _, member in ipairs(Team.members) do
    if member.role_base_info.role_id == role then return member end
  end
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

-- Asks all of them. One answer stands for all, and names no team unless the player is in it now.
function Team.AskAll() Net.Send 'Client_Instance_Team_Batch_Join_Apply_Req' end

-- A team of one, for those who are still to come.
function Team.Found() Net.Send('Client_Create_Instance_Team', { name = Text('team.of', CS.ChatManager.GetInstance().CurrentUserName) }) end

-- Who could come along: "Server_Instance_Team_Open_Invite_Rsp" tells it.
function Team.FindOthers() Net.Send('Client_Instance_Team_Open_Invite_Req', { teamid = Team.id }) end

function Team.RefuseAll() Net.Send('Client_Instance_Team_Clear_Join_Apply_List_Req', { teamid = Team.id }) end

function Team.ChooseWay(dungeon, difficulty)
  Net.Send('Client_Instance_Team_Change_Instance_Req', { teamid = Team.id, instance_type = dungeon, difficulty = difficulty })
end

function Team.IsReady(member) return member.status == ready end

-- The player is ready, and shows the others what he takes along: numbers of kinds of things.
function Team.GetReady(supplies) Net.Send('Client_Instance_Team_Select_Item_Req', { teamid = Team.id, supply_id = supplies }) end

-- All set out together; who isn't ready is asked to get ready first.
function Team.SetOut(isNewWay)
  if areReady(isNewWay) then start() else await() end
end

function Team.Stay()
  Team.leaves = false
  CS.GameApp.Instance:DispatchEvent('LevelMsg_OnTeamChanged')
end

-- Who goes together goes down together, where the leader wants to.
function Team.GoDown(dungeon, difficulty)
  if not Team.Leads() then return Notices.Show(Text 'team.led') end
  local isNewWay = dungeon ~= Team.dungeon or difficulty ~= Team.difficulty
  if isNewWay then Team.ChooseWay(dungeon, difficulty) end
  Team.SetOut(isNewWay)
end

function Team.Disband() Net.Send('Client_Instance_Team_Oper', { teamid = Team.id, oper = toDisband }) end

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
