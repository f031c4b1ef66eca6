-- The player's team, as the server reports it.

local AskPlayer = require 'Invitations'
local Items = require 'Items'
local LoginFlow = require 'LoginFlow'
local Net = require 'Net'
local Notices = require 'Notices'
local Text = require 'Text'

-- applications: the number of players who want to join; isStarting: whether the leader has chosen to enter a dungeon and is waiting
-- until all members are ready; voiceChannel: the team's channel for live voice chat
local Team = { members = {}, health = {}, applications = 0, isStarting = false }

local invitations = CS.TeamInviteHelper

local voices = CS.ChatVoiceManager.Instance

local declined <const>, accepted <const> = 0, 1

-- The status of a member who is ready for the team's dungeon, and of one who is already playing there.
local ready <const>, playing <const> = 1, 2

-- The number of a member's items that the others see.
local supplyCount <const> = 3

-- The server's type of the channel for live voice chat.
local voiceChannelType <const> = 20

-- The operations that members can request. The last two are for the leader.
local leaveTeam <const>, disbandTeam <const>, startJourney <const> = 1, 2, 3

-- The texts for the server's error codes.
local errorTexts <const> = { 'team.nobody', 'team.taken', 'team.full', 'team.no', [6] = 'team.tooMany' }
local notReady <const> = 5

-- Joins the team's voice chat, or leaves it. This needs a player who has logged in to the voice service.
function Team.ConnectVoice()
  if #Team.members > 0 and Team.voiceChannel then voices:InitChatVoice(Team.voiceChannel) else voices:ExitRoom() end
end

local function ownId() return tonumber(CS.FriendsManager.GetInstance().CurrentUserID) end

-- Returns the names of the other members who aren't ready. Nobody is ready for a dungeon that was chosen just now.
local function unreadyMembers(isNewDungeon)
  local names = {}
  for _, member in ipairs(Team.members) do
    local card = member.role_base_info
    if member.online and card.role_id ~= ownId() and (isNewDungeon or not Team.IsReady(member)) then table.insert(names, card.name) end
  end
  return names
end

-- The window closes at once, so that the leader can't click "Start" again on the way.
local function beginJourney()
  Team.isStarting = false
  uiMgr:CloseWindow('TeamWnd', true, true)
  Net.Send('Client_Instance_Team_Oper', { teamid = Team.id, oper = startJourney })
end

-- Whether the journey waits for a member with this name.
local function isAwaited(name)
  for _, unready in ipairs(Team.isStarting and unreadyMembers() or {}) do
    if unready == name then return true end
  end
  return false
end

-- Asks the other members to get ready. The journey begins when all of them are, and is cancelled when one declines.
local function waitForOthers(explanation)
  Team.isStarting = true
  Net.Send('Client_Instance_Team_Notify_Member_Prepare_Req', { teamid = Team.id })
  uiMgr:OpenWindow('TeamWnd', true)
  Notices.Show(explanation) -- after the window, which would cover it
  CS.GameApp.Instance:DispatchEvent('LevelMsg_OnTeamChanged')
end

local function startIfReady()
  if Team.isStarting and #unreadyMembers() == 0 then beginJourney() end
end

local function updateTeam(team)
  Team.isStarting = Team.isStarting and team.teamid == Team.id and team.masterid == ownId()
  Team.id, Team.members, Team.master, Team.began = team.teamid, team.role_id_list, team.masterid, team.create_time
  Team.open, Team.dungeon, Team.difficulty = team.is_auto_consent, team.type, team.difficulty
  for _, member in ipairs(Team.members) do
    local role = member.role_base_info.role_id
    if role ~= ownId() then CS.FriendsManager.GetInstance():AddRecentTeam(role) end
  end
  if not Team.IsLeader() then Team.applications = 0 end
  Team.ConnectVoice()
  startIfReady()
  CS.GameApp.Instance:DispatchEvent('LevelMsg_OnTeamChanged')
end

-- The volume of the other members. 0.5 is their real volume.
function Team.Volume() return CS.Preferences.GetFloat('VoiceVolume', 0.5) end

function Team.SetVolume(volume)
  CS.Preferences.Set('VoiceVolume', volume)
  voices:SetSpeakerVolume(volume)
end

local function applyVolume() voices:SetSpeakerVolume(Team.Volume()) end

applyVolume()
CS.GameApp.Instance:AddEventListener('PlayerSettingsChanged', applyVolume)

-- Whether the other members can hear this one.
function Team.IsSpeaking(role) return voices:IsSpeaking(('%d'):format(role)) end

-- Switches the player's microphone on or off.
function Team.ToggleMicrophone()
  if voices.curRoomID == '' then return Notices.Show(Text 'team.mute') end
  local isOn = not Team.IsSpeaking(ownId())
  Notices.Show(Text(not voices:OnMicrophone(isOn) and 'chat.mute' or isOn and 'team.heard' or 'team.unheard'))
end

-- The members whom the player has muted, by id.
local muted = {}

-- Mutes a member, or unmutes them.
function Team.ToggleMute(role)
  local id = ('%d'):format(role)
  if not voices.membersDic[id] then return Notices.Show(Text 'team.noVoice') end
  muted[id] = not muted[id] or nil
  voices:SetOtherSpeaker(id, muted[id] == true)
  Notices.Show(Text(muted[id] and 'team.blocked' or 'team.unblocked'))
end

-- The voice chat forgets who is muted when the team gets a new channel.
CS.GameApp.Instance:AddEventListener('OnRefreshMemberInfoNotify', function()
  for id in pairs(muted) do voices:SetOtherSpeaker(id, true) end
end)

local function clear()
  Team.voiceChannel, muted = nil, {}
  updateTeam { role_id_list = {} }
end

-- The player may have chosen another character, who isn't in this team.
Net.Listen('Server_EnterGame_res', clear)

Net.Listen('Server_Sync_Instance_Team', function(sync) updateTeam(sync.team) end)

Net.Listen('Server_Channel_Info', function(news)
  if news.channel_info.ctype ~= voiceChannelType then return end
  local isSpeaking = Team.voiceChannel and Team.IsSpeaking(ownId())
  Team.voiceChannel = news.operator == 0 and news.channel_info.cid or nil
  Team.ConnectVoice()
  if isSpeaking and Team.voiceChannel then voices:OnMicrophone(true) end -- the team gets a new channel when a member leaves
end)

Net.Listen('Server_Instance_Team_Oper', function(response)
  if response.ret == notReady then
    waitForOthers(Text 'team.awaits') -- a member is on the way to another room
  elseif response.ret ~= 0 then
    Notices.Show(Text(errorTexts[response.ret]))
  elseif response.oper == leaveTeam then
    clear()
  end
end)

for _, response in ipairs {
  'Server_Create_Instance_Team', 'Server_Instance_Team_Change_Instance_Rsp', 'Server_Instance_Team_Join_Confirm_Rsp',
  'Server_Instance_Team_Transfer_Master', 'Server_Instance_Team_Kick_Member_Rsp',
} do
  Net.Listen(response, function(result)
    if result.ret ~= 0 and result.confirm ~= declined then Notices.Show(Text(errorTexts[result.ret])) end
  end)
end

Net.Listen('Server_Instance_Team_Kick_Member_Ntf', function()
  clear()
  Notices.Show(Text 'team.sentAway')
end)

-- The leader's latest call to get ready. Nil if the leader has changed their mind since then.
local latestCall

Net.Listen('Server_Instance_Team_Change_Instance_Ntf', function() latestCall = nil end)

-- The leader waits for an answer, so the question stays on the screen until there is one.
Net.Listen('Server_Instance_Team_Notify_Member_Prepare_Ntf', function()
  local master, dungeon = Team.master, CS.DBManager.Getinstance():GetRestranscript(Team.dungeon)
  local question = Team.CountPlaying() > 0 and 'team.getReadyToJoin' or 'team.getReady'
  local text = Text(question, Team.Find(master).role_base_info.name, Text(dungeon.Name))
  if require 'Dungeon'.IsInside() then text = text .. '\n' .. Text 'team.leavesDungeon' end
  local call = {}
  latestCall = call
  AskPlayer {
    text = text, yes = Text 'team.ready', id = call,
    from = call, -- members may need more time again and again, so their refusals aren't counted
    settle = function()
      local me = Team.Find(ownId())
      return latestCall ~= call or Team.master ~= master or not me or Team.IsReady(me)
    end,
    act = Team.GetReady,
    refuse = function() Net.Send('Client_Instance_Team_Invite_Confirm_Req', { teamid = Team.id, confirm = declined }) end,
  }
end)

-- The members follow their leader.
Net.Listen('Server_Instance_Team_Notify_Enter', function(destination) LoginFlow.EnterDungeon(nil, nil, destination.roomid) end)

Net.Listen('Server_Instance_Team_Member_Health_Ntf', function(news)
  local isNew = false
  for _, member in ipairs(news.member_health) do
    isNew = isNew or Team.health[member.memberid] ~= member.healthpercent
    Team.health[member.memberid] = member.healthpercent
  end
  if isNew then CS.GameApp.Instance:DispatchEvent('LevelMsg_OnTeamHealthChanged') end
end)

Net.Listen('Server_Instance_Team_Invite_Rsp', function(response)
  Notices.Show(Text(errorTexts[response.ret] or 'team.asked'))
end)

Net.Listen('Server_Instance_Team_Invite_Ntf', function(invitation)
  local function respond(response)
    Net.Send('Client_Instance_Team_Invite_Confirm_Req', { teamid = invitation.teamid, confirm = response })
  end
  AskPlayer {
    text = Text('team.invites', invitation.invitername), yes = Text 'team.join',
    from = invitation.inviterid, id = 'team ' .. invitation.teamid,
    settle = function() return #Team.members > 0 end, -- players can only be in one team
    act = function() respond(accepted) end, refuse = function() respond(declined) end,
  }
end)

Net.Listen('Server_Instance_Team_Invite_Confirm_Ntf', function(response)
  invitations.SetInviteConfirm(response.inviteename, response.confirm == accepted)
  Notices.Show(Text(response.confirm == accepted and 'team.comes' or 'team.wontCome', response.inviteename))
  if response.confirm == declined and isAwaited(response.inviteename) then
    Team.CancelStart()
    if uiMgr:IsShowing 'TeamWnd' then uiMgr:Interrupt() end -- its button "Cancel" is now "Start"
  end
  startIfReady() -- This may have been the last member who wasn't ready.
end)

-- The team of an invitation or recruitment message may not exist any more.
local teamGone <const> = 1

Net.Listen('Server_Instance_Team_Invite_Confirm_Rsp', function(response)
  if response.ret ~= 0 and response.confirm == accepted then
    Notices.Show(Text(response.ret == teamGone and 'team.gone' or errorTexts[response.ret]))
  end
end)

Net.Listen('Server_Instance_Team_Join_Apply_Rsp', function(response)
  if response.ret == 0 and response.teamid == Team.id then return end
  local missing = response.teamid == '' and 'team.none' or 'team.gone'
  Notices.Show(Text(response.ret == teamGone and missing or errorTexts[response.ret] or 'team.wished'))
end)

Net.Listen('Server_Instance_Team_Join_Confirm_Ntf', function(response)
  if response.confirm ~= accepted then Notices.Show(Text 'team.unwanted') end
end)

-- Asks about the first application. The server sends the next one after the answer.
local function askAboutApplication(applicants)
  if not applicants[1] then return end
  local card = applicants[1].role_base_info
  local function respond(response)
    Team.applications = 0 -- The server reports whether there are others.
    Net.Send('Client_Instance_Team_Join_Confirm_Req', { teamid = Team.id, applicantid = card.role_id, confirm = response })
  end
  AskPlayer {
    text = Text('team.wishes', card.name), yes = Text 'team.take', from = card.role_id, id = 'wish ' .. card.role_id,
    settle = function()
      local isMember = Team.Find(card.role_id) ~= nil
      if isMember then respond(declined) end -- changes nothing for the member, and the server sends the next application
      return isMember
    end,
    act = function() respond(accepted) end, refuse = function() respond(declined) end,
  }
end

local function updateApplications(news)
  Team.applications = #news.applylist.apply_member_list
  CS.GameApp.Instance:DispatchEvent('LevelMsg_OnTeamChanged')
end

Net.Listen('Server_Instance_Team_Join_Apply_Ntf', function(news)
  updateApplications(news)
  askAboutApplication(news.applylist.apply_member_list)
end)

Net.Listen('Server_Instance_Team_Clear_Join_Apply_List_Ntf', updateApplications)

function Team.IsLeader() return Team.master ~= nil and Team.master == ownId() end

function Team.Find(role)
  for _, member in ipairs(Team.members) do
    if member.role_base_info.role_id == role then return member end
  end
end

-- Invites a player. The same player can't be invited again for a while.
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

-- Applies to a team.
function Team.RequestToJoin(id) Net.Send('Client_Instance_Team_Join_Apply_Req', { teamid = id }) end

-- Applies to all open teams. A single response stands for all of them, and only names a team if the player is in it now.
function Team.RequestToJoinAny() Net.Send 'Client_Instance_Team_Batch_Join_Apply_Req' end

-- Creates a team with the player as its only member.
function Team.Create() Net.Send('Client_Create_Instance_Team', { name = Text('team.of', CS.ChatManager.GetInstance().CurrentUserName) }) end

-- Requests the players who could join. "Server_Instance_Team_Open_Invite_Rsp" contains them.
function Team.FindCandidates() Net.Send('Client_Instance_Team_Open_Invite_Req', { teamid = Team.id }) end

function Team.RejectApplications() Net.Send('Client_Instance_Team_Clear_Join_Apply_List_Req', { teamid = Team.id }) end

function Team.ChooseDungeon(dungeon, difficulty)
  Net.Send('Client_Instance_Team_Change_Instance_Req', { teamid = Team.id, instance_type = dungeon, difficulty = difficulty })
end

function Team.IsReady(member) return member.status == ready or member.status == playing end

-- Returns how many members are already playing in the team's dungeon. If the team starts now, the others join them, and their run goes on.
function Team.CountPlaying()
  local count = 0
  for _, member in ipairs(Team.members) do
    if member.status == playing then count = count + 1 end
  end
  return count
end

-- Marks the player as ready. The other members see the items in the first slots.
function Team.GetReady()
  local supplies = {}
  for _, slot in ipairs(Items.Own()) do
    if slot.id and #supplies < supplyCount then table.insert(supplies, slot.order) end
  end
  Net.Send('Client_Instance_Team_Select_Item_Req', { teamid = Team.id, supply_id = supplies })
end

-- Starts the journey to the dungeon, when all members are ready.
function Team.Start(isNewDungeon)
  local names = unreadyMembers(isNewDungeon)
  if #names == 0 then beginJourney() else waitForOthers(Text('team.waitsFor', table.concat(names, ', '))) end
end

-- Choosing the dungeon again means that all members have to get ready again. Otherwise, the next start would take them along at once.
function Team.CancelStart()
  Team.isStarting = false
  Team.ChooseDungeon(Team.dungeon, Team.difficulty)
  CS.GameApp.Instance:DispatchEvent('LevelMsg_OnTeamChanged')
end

-- Enters a dungeon with the whole team. Only the leader can choose it.
function Team.EnterDungeon(dungeon, difficulty)
  if not Team.IsLeader() then return Notices.Show(Text 'team.led') end
  local maxMembers = CS.DBManager.Getinstance():GetRestranscript(dungeon).EnterMaxNum
  if #Team.members > maxMembers then return Notices.Show(Text 'team.tooMany') end
  local isNewDungeon = dungeon ~= Team.dungeon or difficulty ~= Team.difficulty
  if isNewDungeon then Team.ChooseDungeon(dungeon, difficulty) end
  Team.Start(isNewDungeon)
end

function Team.Disband() Net.Send('Client_Instance_Team_Oper', { teamid = Team.id, oper = disbandTeam }) end

function Team.SetOpen(isOpen)
  Net.Send('Client_Instance_Team_Join_Apply_Auto_Consent', { teamid = Team.id, isyes = isOpen })
end

-- Writes a recruitment message in the chat.
function Team.Recruit()
  Net.Send('Client_Instance_Team_Recruit', { teamid = Team.id })
  CS.ChatManager.GetInstance():SendRecruitMessage(Team.id, #Team.members, Team.began)
end

function Team.Kick(role) Net.Send('Client_Instance_Team_Kick_Member_Req', { teamid = Team.id, memberid = role }) end

function Team.MakeLeader(role) Net.Send('Client_Instance_Team_Transfer_Master', { teamid = Team.id, toroleid = role }) end

function Team.Leave() Net.Send('Client_Instance_Team_Oper', { teamid = Team.id, oper = leaveTeam }) end

-- Returns the other members as rows of a list.
function Team.OtherMembers()
  local others = {}
  for _, member in ipairs(Team.members) do
    local card = member.role_base_info
    if card.role_id ~= ownId() then
      local health = Team.health[card.role_id] or 100
      table.insert(others, {
        id = card.role_id, name = card.name, look = card, health = { health, 100 },
        state = not member.online and 'away' or health <= 0 and 'fallen' or 'here',
      })
    end
  end
  return others
end

return Team
