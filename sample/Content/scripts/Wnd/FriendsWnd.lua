-- The player's friends, and the chat.

local Window = require 'Window'
local Chat = require 'Chat'
local ChatView = require 'ChatView'
local Guild = require 'Guild'
local LoginFlow = require 'LoginFlow'
local Look = require 'Look'
local Net = require 'Net'
local NewFriends = require 'NewFriends'
local Notices = require 'Notices'
local Show = require 'Show'
local Team = require 'Team'
local Text = require 'Text'

local manager = CS.FriendsManager.GetInstance()

local FriendsWnd = Window.Of 'Friends'
FriendsWnd.modal = true

-- The texts for invited friends, by the state of the invitation.
local invitations <const> = {
  [CS.FriendInviteState.WAITING] = 'friends.waits', [CS.FriendInviteState.ENTERING] = 'friends.comes',
  [CS.FriendInviteState.INFUSED] = 'friends.wontCome', [CS.FriendInviteState.BLOCKED] = 'friends.wontCome',
}

-- The value of the login's "Platform" for players with an account of the platform. Only they can have friends from other services.
local platformLogin <const> = 'qv'

-- Seconds between two requests for what the server doesn't report.
local requestInterval <const> = 5

-- The service's code for a full list of blocked players.
local blockListFull <const> = 51

-- The id of the NPC who is everybody's friend.
local odoId <const> = 1

-- The frames around portraits, by id.
local frames <const> = { [0] = 'plain', 'leaf', 'water', 'straw' }

-- Returns a friend's condition and clothes. Empty if the service doesn't know them.
local function describeCondition(info)
  if info.MaxHealth == 0 then return '' end
  local lines, worn = {
    Text('team.level', info.Level), ('%s: %d / %d'):format(Text 'bag.health', info.Health, info.MaxHealth),
    ('%s: %d / %d'):format(Text 'bag.hunger', info.Hunger, info.MaxHunger),
  }, {}
  for _, equipment in pairs(info.EquipWeapon) do table.insert(worn, Text('goods.' .. equipment.equip)) end
  if #worn > 0 then table.insert(lines, table.concat(worn, ', ')) end
  return table.concat(lines, '\n')
end

-- Returns a row for one of the service's players. about: a text that replaces the status
local function describePerson(info, state, about)
  if info.BNpc then
    return { id = info.RoleID, name = Text(info.Name), figure = info.IconMd5, state = 'there', note = Text 'friends.npc', info = info }
  end
  state = state or CS.FriendsManager.IsOnline(info.Status) and 'there' or 'away'
  local note = Text(about or invitations[info.InviteState] or 'friends.' .. state)
  if info.GuildName ~= '' then note = ('%s, %s'):format(note, info.GuildName) end
  return {
    id = info.RoleID, name = info.Name, look = Look.ConvertCard(info.AvatarInfo), state = state, note = note, info = info,
    frame = frames[info.HeadFrame],
  }
end

local function listPeople()
  local friends, blocked = {}, {}
  for _, info in pairs(manager.ApplyFriendsList) do table.insert(friends, describePerson(info, 'asks')) end
  for _, info in pairs(manager.FriendsList) do table.insert(friends, describePerson(info)) end
  for _, info in pairs(manager.GlobalFriendsList) do
    table.insert(friends, describePerson(info, nil, CS.FriendsManager.IsOnline(info.Status) and 'friends.far'))
  end
  for _, info in pairs(manager.BlackList) do table.insert(blocked, describePerson(info)) end
  return friends, blocked
end

-- Returns players nearby, and others whom the player may know. Deleted players have no name.
local function acquaintances(near)
  local found, known = {}, { [manager.CurrentUserID] = true }
  local function addPerson(person)
    if known[person.id] then return end
    known[person.id] = true
    table.insert(found, person)
  end
  for _, person in ipairs(near) do addPerson(person) end
  for _, list in ipairs { { manager.RecentTeamList, 'friends.recent' }, { manager.FaceBookList, 'friends.linked' } } do
    for _, info in pairs(list[1]) do
      if info.Name ~= '' and not manager:IsMyFriend(info.RoleID) and not manager:IsBlocked(info.RoleID) then
        addPerson(describePerson(info, nil, list[2]))
      end
    end
  end
  return found
end

function FriendsWnd:Init()
  self.near, self.looks, self.names = {}, {}, {}
  self.chat = ChatView(self)
  local list = self:Child 'list'
  list:SetVirtual() -- there may be hundreds
  self:OnPage('people', 'list', function(page)
    self:ShowPeople(page)
    self:RequestChanges()
  end)
  list:On('onClickItem'):Add(function(event)
    local person = self.rows.list[list:ChildIndexToItemIndex(list:GetChildIndex(event.Data)) + 1]
    self.selectedId = person.id
    if person.id and person.state ~= 'asks' then self:Menu(event.Data, self:Actions(person)) end
  end)
  local function search()
    local field = self:Child 'search.title'
    if field.Text ~= '' then manager:SendNameSelectFriend(field.Text) end
  end
  self:Child 'search.title'.OnSubmit:Add(search)
  self:OnClick('add', search)
  self:OnClick('team', function()
    self:Close()
    uiMgr:OpenWindow('TeamWnd', true)
  end)
  self:OnMessage('Server_GetThumbsRsp', function(response)
    Notices.Show(Text('friends.likes', response.thumbs, self.names[response.hisuid]))
  end)
  self:OnEvent('LevelMsg_OnSearchFriend', function(found)
    if not found then return Notices.Show(Text 'friends.nobody') end -- keeps the name, so that the player can correct it
    self:Child 'search.title'.Text = ''
    self:SendRequest(found.RoleID, found.Name)
  end)
  self:OnMessage('Server_SendApplicationRsp', function(response)
    local name = self.names[response.queryuid]
    if response.Res == 0 and name then Notices.Show(Text('friends.asked', name)) end -- otherwise, the game shows the reason
  end)
  self:OnMessage('Server_AddBlockRsp', function(response)
    if response.Res == blockListFull then Notices.Show(Text 'friends.noMore') end
  end)
  self.teams = {}
  self:OnMessage('Server_Get_Instance_Team_List', function(list)
    for _, team in ipairs(list.team_list) do
      for _, member in ipairs(team.role_id_list) do self.teams[member.role_base_info.role_id] = team.teamid end
    end
  end)
  self:OnMessage('Server_Room_Playerlist_Rsp', function(room) self:SetNearbyPlayers(room.playerlist) end)
  local function draw() self:Shown() end
  self:OnEvent('LevelMsg_OnRefreshFriendsList', function() self:After(0, draw) end) -- once for all changes in a frame
  self:OnEvent('LevelMsg_OnSearchPersonInfo', function(info)
    self.looks[info.RoleID] = Look.ConvertCard(info.AvatarInfo)
    self:After(0, draw)
  end)
  Net.Send 'Client_Room_Playerlist_Req'
  Net.Send 'Client_Get_Instance_Team_List'
  self:RequestChanges()
  self:Every(requestInterval, function() self:RequestChanges() end)
  if CS.ServerManager.Instance.JsonLoginInfo.Platform == platformLogin then manager:SendGetFacebookFriendsList() end
end

-- The server doesn't report when friends join or leave a guild, or when others join or leave the room.
function FriendsWnd:RequestChanges()
  if self.view:GetController('people').SelectedPage == 'near' then Net.Send 'Client_Room_Playerlist_Req' end
  local roles = {}
  for _, info in pairs(manager.FriendsList) do
    if not info.BNpc then table.insert(roles, tonumber(info.RoleID)) end
  end
  Net.SendLobby('Client_Get_Guildname_Req', { roleid_list = roles })
end

function FriendsWnd:Disposed()
  self.chat.Dispose()
  NewFriends.MarkSeen()
end

-- wanted: the id of a character whose menu opens
function FriendsWnd:Shown(wanted)
  self.wanted = wanted or self.wanted
  local friends, blocked = listPeople()
  self:Draw { friends = friends, near = acquaintances(self.near), blocked = blocked, channels = Chat.Targets() }
  if self.wanted then self:OpenWantedMenu() end
end

-- Opens the menu of the wanted player. For strangers, this needs the server's list of players in the room.
function FriendsWnd:OpenWantedMenu()
  local list = self:Child 'list'
  for _, page in ipairs { 'friends', 'near' } do
    for index, person in ipairs(self.friends[page]) do
      if person.id == self.wanted and person.state ~= 'asks' then
        self.wanted = nil
        self.view:GetController('people').SelectedPage = page
        list:ScrollToView(index - 1)
        return self:Menu(list:GetChildAt(list:ItemIndexToChildIndex(index - 1)), self:Actions(person))
      end
    end
  end
end

-- Adds the players in this room, and requests what they look like, because most of them may be out of sight.
function FriendsWnd:SetNearbyPlayers(players)
  self.near = {}
  for _, player in ipairs(players) do
    local id = ('%d'):format(player.role_id)
    if id ~= manager.CurrentUserID then
      table.insert(self.near, { id = id, name = player.name, look = player, note = Text 'friends.there', state = 'there' })
      if not self.looks[id] then manager:SendIDSelectFriend(id, CS.SelectFriendMessage.SearchPersonInfo) end
    end
  end
  self:Shown()
end

-- Sends a friend request.
function FriendsWnd:SendRequest(id, name)
  self.names[id] = name -- the player may send more requests before the response
  manager:SendApplication(id)
end

-- Returns the actions for a player's menu.
function FriendsWnd:Actions(person)
  local function action(text, act) return { title = Text('friends.' .. text), act = act } end
  if manager:IsBlocked(person.id) then
    return { action('unblock', function() manager:SendDeleteBlock(person.id) end) }
  end
  local talk = action('talk', function() self.chat.Open(Chat.ChannelFor(person.id, person.name)) end)
  if person.info and person.info.BNpc then return { talk } end
  local isFriend = manager:IsMyFriend(person.id)

  -- Returns an action that ends the friendship. It asks the player first.
  local function endFriendship(text, act)
    return action(text, function()
      uiMgr:OpenWindow('QuestionWnd', true, {
        text = Text('friends.parting', person.name), yes = Text('friends.' .. text), act = act,
      })
    end)
  end
  local actions = {
    talk,
    action('write', function()
      self:Close()
      uiMgr:OpenWindow('MailWnd', true, { name = person.name, role = tonumber(person.id) })
    end),
    action('like', function()
      self.names[person.id] = person.name
      manager:SendThumbsUpReq(tonumber(person.id))
    end),
    isFriend and endFriendship('part', function() manager:SendDeleteFriend(manager:GetFriendWithRoleID(person.id)) end)
      or action('ask', function() self:SendRequest(person.id, person.name) end),
    (isFriend and endFriendship or action)('block', function()
      local application = manager:GetApplicationListItem(person.id)
      if application then manager:SendDeleteApplication(application) end -- blocked players can't become friends
      manager:SendAddBlock(person.id)
    end),
  }
  if person.info and person.info.AreaId ~= manager.AreaId then return actions end
  local role = tonumber(person.id)
  if self.teams[role] and #Team.members == 0 then
    table.insert(actions, 2, action('join', function() Team.RequestToJoin(self.teams[role]) end))
  elseif person.state == 'there' and not Team.Find(role) then
    table.insert(actions, 2, action('team', function() Team.Invite(role, person.name) end))
  end

  -- INVITED means that the friend can be invited.
  if person.state == 'there' and person.info and person.info.InviteState == CS.FriendInviteState.INVITED
    and isFriend then
    table.insert(actions, 2, action('invite', function() manager:SendInviteFriendReq(person.id) end))
  end
  if person.state == 'there' and Guild.IsIn() and not CS.GuildManager.Instance:GetMemeberInfo(person.id) then
    table.insert(actions, action('guild', function() Guild.Invite(person.name) end))
  end
  return actions
end

-- friends: the lists "friends", "near" and "blocked", and the chat's "channels"
function FriendsWnd:Draw(friends)
  self.friends = friends
  self:ShowPeople(self.view:GetController('people').SelectedPage)
  self.chat.Draw(friends.channels)
end

function FriendsWnd:ShowPeople(page)
  local people, selected = self.friends[page] or {}, 0
  for index, person in ipairs(people) do
    if person.id and person.id == self.selectedId then selected = index end
  end
  self:Fill('list', people, function(row, person)
    Show.Values(row, { title = person.name, note = person.note, state = person.state, frame = person.frame or 'plain' })
    Look.ShowFace(row:GetChild 'face.figure', not person.info and self.looks[person.id] or person.look, person.figure)
    row.Tooltips = person.info and describeCondition(person.info) or ''
    if not person.id then return end
    local isNpc = person.info and person.info.BNpc
    local isNear = not person.info or person.info.AreaId == manager.AreaId
    row:GetChild('visit').Visible = isNpc or person.state ~= 'asks' and isNear and manager:IsMyFriend(person.id)
    local function onRowButton(button, act)
      row:GetChild(button).OnClick:Set(function()
        if Window.IsDeliberateClick(button, person.id) then act() end
      end)
    end
    onRowButton('visit', function()
      self:Close()
      LoginFlow.Visit(isNpc and odoId or tonumber(person.id), isNpc)
    end)
    if not person.info then return end
    onRowButton('accept', function() manager:SendAgreeApplication(person.info) end)
    onRowButton('refuse', function() manager:SendDeleteApplication(person.info) end)
  end)
  self:Child('list').SelectedIndex = selected - 1 -- the selected person may have another place now
end

return FriendsWnd
