-- The player's friends, and the chat.

local Window = require 'Window'
local Chat = require 'Chat'
local ChatView = require 'ChatView'
local Look = require 'Look'
local Net = require 'Net'
local NewFriends = require 'NewFriends'
local Notices = require 'Notices'
local PlayerMenu = require 'PlayerMenu'
local Show = require 'Show'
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

-- Odo comes last, so that a new friend appears where the request was.
local function listPeople()
  local friends, blocked, odo = {}, {}, nil
  for _, info in pairs(manager.ApplyFriendsList) do table.insert(friends, describePerson(info, 'asks')) end
  for _, info in pairs(manager.FriendsList) do
    if info.BNpc then odo = describePerson(info) else table.insert(friends, describePerson(info)) end
  end
  for _, info in pairs(manager.GlobalFriendsList) do
    table.insert(friends, describePerson(info, nil, CS.FriendsManager.IsOnline(info.Status) and 'friends.far'))
  end
  table.insert(friends, odo)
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
  self.near, self.looks = {}, {}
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
    if person.id and person.state ~= 'asks' then PlayerMenu.Open(self, person, event.Data) end
  end)
  local function search()
    local field = self:Child 'search.title'
    if field.Text ~= '' then manager:SendNameSelectFriend(field.Text) end
  end
  self:Child 'search.title'.OnSubmit:Add(search)
  self:OnClick('add', function()
    local marked = self.view:GetController('people').SelectedPage == 'near' and self.rows.list[list.SelectedIndex + 1]
    if marked and self:Child 'search.title'.Text == '' then PlayerMenu.SendRequest(marked.id, marked.name) else search() end
  end)
  self:OnClick('team', function()
    self:Close()
    uiMgr:OpenWindow('TeamWnd', true)
  end)
  self:OnEvent('LevelMsg_OnSearchFriend', function(found)
    if not found then return Notices.Show(Text 'friends.nobody') end -- keeps the name, so that the player can correct it
    self:Child 'search.title'.Text = ''
    PlayerMenu.SendRequest(found.RoleID, found.Name)
  end)
  self:OnMessage('Server_Room_Playerlist_Rsp', function(room) self:SetNearbyPlayers(room.playerlist) end)
  local function draw() self:Shown() end
  self:OnEvent('LevelMsg_OnRefreshFriendsList', function() self:After(0, draw) end) -- once for all changes in a frame
  self:OnEvent('LevelMsg_OnSearchPersonInfo', function(info)
    self.looks[info.RoleID] = Look.ConvertCard(info.AvatarInfo)
    self:After(0, draw)
  end)
  Net.Send 'Client_Room_Playerlist_Req'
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

function FriendsWnd:Shown()
  local friends, blocked = listPeople()
  self:Draw { friends = friends, near = acquaintances(self.near), blocked = blocked, channels = Chat.Targets() }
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
    if not person.info then return end
    row:GetChild('accept').OnClick:Set(function() manager:SendAgreeApplication(person.info) end)
    row:GetChild('refuse').OnClick:Set(function() manager:SendDeleteApplication(person.info) end)
  end)
  self:Child('list').SelectedIndex = selected - 1 -- the selected person may have another place now
end

return FriendsWnd
