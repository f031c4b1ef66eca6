-- What players can do with another player or with Odo: a menu beside their name in the list of friends, or at their figure in the world.

local Chat = require 'Chat'
local Guild = require 'Guild'
local Items = require 'Items'
local LoginFlow = require 'LoginFlow'
local Net = require 'Net'
local Notices = require 'Notices'
local Team = require 'Team'
local Text = require 'Text'

local manager = CS.FriendsManager.GetInstance()

local PlayerMenu = {}

-- The service's code for a full list of blocked players.
local blockListFull <const> = 51

-- The id of the NPC who is everybody's friend.
local odoId <const> = 1

-- The names of players in requests, by id, because the responses only have their ids.
local names = {}

-- Called with the teams when the server has sent them.
local useTeams

Net.Listen('Server_GetThumbsRsp', function(response)
  Notices.Show(Text('friends.likes', response.thumbs, names[response.hisuid]))
end)

Net.Listen('Server_SendApplicationRsp', function(response)
  local name = names[response.queryuid]
  if response.Res == 0 and name then Notices.Show(Text('friends.asked', name)) end -- otherwise, the game shows the reason
end)

Net.Listen('Server_AddBlockRsp', function(response)
  if response.Res == blockListFull then Notices.Show(Text 'friends.noMore') end
end)

Net.Listen('Server_Get_Instance_Team_List', function(list)
  local callback = useTeams
  useTeams = nil
  if callback then callback(list.team_list) end
end)

-- Invites a player, or asks to join the player's team if there is one. The menu doesn't wait for the teams: that would delay it.
local function teamUp(role, name)
  useTeams = function(teams)
    for _, team in ipairs(teams) do
      for _, member in ipairs(team.role_id_list) do
        if member.role_base_info.role_id == role then return Team.RequestToJoin(team.teamid) end
      end
    end
    Team.Invite(role, name)
  end
  Net.Send 'Client_Get_Instance_Team_List'
end

-- Sends a friend request.
function PlayerMenu.SendRequest(id, name)
  names[id] = name
  manager:SendApplication(id)
end

-- The player has to confirm what can't easily be undone.
local function ask(question, answer, act) uiMgr:OpenWindow('QuestionWnd', true, { text = question, yes = Text(answer), act = act }) end

-- person: an id and a name; the state 'there' means that they are online
function PlayerMenu.Actions(wnd, person, beside)
  local id, name, role = person.id, person.name, tonumber(person.id)
  local info, isFriend, isOnline = manager:GetFriendWithRoleID(id), manager:IsMyFriend(id), person.state == 'there'
  local actions = {}

  -- What isn't possible now is grey, so that the other lines stay where players have seen them.
  local function add(text, act) table.insert(actions, { title = Text('friends.' .. text), act = act or nil }) end
  if manager:IsBlocked(id) then
    add('unblock', function() manager:SendDeleteBlock(id) end)
    return actions
  end
  add('talk', function() wnd.chat.Open(Chat.ChannelFor(id, name)) end)
  local function visit()
    uiMgr:CloseWindow('FriendsWnd', true, true)
    LoginFlow.Visit(info.BNpc and odoId or role, info.BNpc)
  end
  if info.BNpc then
    add('visit', visit)
    return actions
  end
  local isNear = info.AreaId == manager.AreaId
  if isNear then
    local unit = CS.GameApp.Instance.UnitManager:GetUnitByUserId(role)
    local gifts = unit and Items.Gifts(unit) or {}
    add('give', gifts[1] and function() wnd:Menu(beside, gifts) end)
    if isFriend then add('visit', visit) end

    if isFriend and isOnline then
      local canInvite = info.InviteState == CS.FriendInviteState.INVITED
      add('invite', canInvite and function() manager:SendInviteFriendReq(id) end)
    end
    if isOnline and not Team.Find(role) then add('team', function() teamUp(role, name) end) end
  end
  add('write', function()
    uiMgr:CloseWindow('FriendsWnd', true, true)
    uiMgr:OpenWindow('MailWnd', true, { name = name, role = role })
  end)
  add('like', function()
    names[id] = name
    manager:SendThumbsUpReq(role)
  end)
  if isNear and isOnline and Guild.IsIn() and not CS.GuildManager.Instance:GetMemeberInfo(id) then
    add('guild', function() Guild.Invite(name) end)
  end
  local function block()
    local application = manager:GetApplicationListItem(id)
    if application then manager:SendDeleteApplication(application) end -- blocked players can't become friends
    manager:SendAddBlock(id)
  end
  if isFriend then
    add('part', function()
      ask(Text('friends.parting', name), 'friends.part', function() manager:SendDeleteFriend(info) end)
    end)
  else
    add('ask', function() PlayerMenu.SendRequest(id, name) end)
  end
  add('block', function() ask(Text('friends.blocking', name), 'friends.block', block) end)
  return actions
end

-- wnd: a window with a chat; beside: a part of it, or nil for the pointer
function PlayerMenu.Open(wnd, person, beside) wnd:Menu(beside, PlayerMenu.Actions(wnd, person, beside)) end

return PlayerMenu
