-- The way from the login into a room, and back to the login when something fails.
--
-- This module has no windows. Set LoginFlow.onStage to receive each stage with a message for the player, and LoginFlow.onNote to
-- receive other messages. A stage's message is usually the key of a text, because players can change the language while they read it.
-- Call the functions with a capital letter when the player decides something.
--
--   login -> connecting -> servers, queue -> roles -> entering -> room
--
-- Every stage can lead back to the login. When the connection is lost, the stage is "reconnecting" until the game has reconnected or
-- given up.

local json = require 'rapidjson'
local Net, Task, Text = require 'Net', require 'Task', require 'Text'

local LoginFlow = {
  stage = 'login',
  message = '',
  roles = {}, -- the account's characters, each with its name and look, as in Role_Base_Info
}

-- Seconds to wait for a response, and for a room. Busy computers need long.
local responseTimeout <const>, loadingTimeout <const> = 30, 60

-- After this many lost connections on the way into a room, the player has to log in again.
local maxLostEntries <const> = 3

local game = CS.GameApp.Instance
local login = CS.ServerManager.Instance
local reconnect = CS.GNetReconnectManager.Instance

-- In the queue of a full server, this many missing responses in a row don't cost the player's place.
local maxMissedResponses <const> = 5

-- The code for too many logins from the same address, and how often the game tries again by itself.
local tooManyLogins <const>, maxRetries <const> = 5, 10

local stageChanges, lostEntries, missedResponses, retries = 0, 0, 0, 0

-- The names of the stages in statistics. Each is reported once.
local events = CS.PlatformReportEvent
local unreportedStages = {
  connecting = events.APPFLYER_UI_login,
  servers = events.APPFLYER_UI_server_select,
  roles = events.APPFLYER_Login,
  room = events.APPFLYER_UI_enter,
}

local function listen(event, handle)
  game:AddEventListener(event, handle)
end

local function setStage(stage, message)
  stageChanges = stageChanges + 1
  if unreportedStages[stage] then
    CS.PlatformManager.Instance:LuaReportEvent(unreportedStages[stage], CS.PlatformChannel.AppsFlyer, nil)
    unreportedStages[stage] = nil
  end
  LoginFlow.stage = stage
  LoginFlow.message = message or ''
  if LoginFlow.onStage then LoginFlow.onStage(stage, LoginFlow.message) end
end

-- Calls back after some seconds, unless another stage starts or callLater is called again before that.
local function callLater(seconds, callback)
  stageChanges = stageChanges + 1
  local change = stageChanges
  Task.Start(function()
    Task.Wait(seconds)
    if change == stageChanges then callback() end
  end)
end

-- Returns to the login, unless another stage starts in time.
local function expectResponse(seconds)
  callLater(seconds or responseTimeout, function()
    -- The server has already sent the room, and this computer needs time to load it.
    if CS.GameApp.isSyncLoading then expectResponse(seconds) else LoginFlow.LogOut 'login.no_answer' end
  end)
end

-- The login service

-- Returns the key of the text for an error code.
local function errorKey(code) return tostring(10400000 + math.abs(code)) end

-- Returns to the login with an error. After too many logins, the game first tries again several times.
local function handleRejection(code, tryAgain)
  retries = retries + 1
  if code ~= tooManyLogins or retries > maxRetries then return LoginFlow.LogOut(errorKey(code)) end
  callLater(1, tryAgain)
end

-- The typed name and password, and the language that was chosen at the login. They are saved only when the login succeeds, because it
-- isn't known before who the player is.
local typedAccount, chosenLanguage

function LoginFlow.UseLanguage(language)
  chosenLanguage = language
  CS.LanguageManager.Instance:Use(language)
end

function LoginFlow.LogIn(name, password)
  typedAccount = { name, password }
  login:InitJsonLoginInfo()
  local request = login.JsonLoginInfo
  request.OpenId, request.Account, request.Passwrd = name, name, password
  setStage('connecting')
  login:GetJsonLobbyInfo()
end

-- Creates an account and logs in. LogIn doesn't create accounts, because a typing error in the name would then create an empty account.
function LoginFlow.SignUp(name, password)
  setStage('connecting')
  local change = stageChanges
  local service = login.strLobbyURL:gsub('[^/]+$', 'SignUp')
  login:GetHttpDataByJson(service, json.encode { Account = name, Passwrd = password }, function(response)
    if change ~= stageChanges then return end
    local result = json.decode(response).result_code
    if result == 0 then return LoginFlow.LogIn(name, password) end
    handleRejection(result, function() LoginFlow.SignUp(name, password) end)
  end)
end

-- Logs in with an account of the platform. "Guest" is the account for this computer.
function LoginFlow.LogInWith(channel)
  typedAccount = nil
  login:UseSettingsOf ''
  setStage('connecting')
  local change = stageChanges
  CS.PlatformManager.Instance:Login(channel, function(account)
    if change ~= stageChanges then return end
    if account.retCode ~= 0 then
      LoginFlow.LogOut(account.retCode == CS.OZRIErrorCode.TIMEOUT and 'login.no_answer' or 'login.refused')
      return
    end
    login:InitJsonLoginInfo()
    login:SetLoginInfo(account)
    login:GetJsonLobbyInfo()
  end)
end

function LoginFlow.ChooseServer(id)
  login:SetLastSelectServerId(id)
  login:SetCurServerInfo()
  setStage('connecting')
  login:ReGetJsonLobbyInfo()
end

function LoginFlow.LogOut(message)
  login:CancelLogin()
  reconnect:ResetReconnectManager()
  if LoginFlow.stage == 'reconnecting' then game.ConnectManager:CloseAllConnect() end -- they may not be ready to send
  game:ForgetPlayer() -- friends see that the player is offline
  CS.PlatformManager.Instance:JsonToOZRIData '{}' -- another player has answered other questionnaires
  game.ConnectManager:CloseAllConnect()
  game:ExitLevel()
  lostEntries, retries = 0, 0
  setStage('login', message)
end

-- Forgets the password, because somebody else may use the computer next.
function LoginFlow.LogOutAndForgetPassword()
  login:SetLastUserNamePassword(login:GetLastUserName(), '')
  LoginFlow.LogOut()
end

local function openLobby()
  if typedAccount then
    -- Players can type the same name in several ways, but the service has sent the account's id.
    login:UseSettingsOf(login.JsonGetLobbyInfo.data.Accountid)
    login:SetLastUserNamePassword(table.unpack(typedAccount))
  end
  if chosenLanguage then CS.LanguageManager.Instance.CurLanguage = chosenLanguage end
  typedAccount, chosenLanguage = nil, nil
  setStage('connecting')
  game.ConnectManager:ConnectAsyncLobby()
end

listen('GameReLoginLobbySuccess', openLobby)

listen('GameGetLobbyInfoSuccess', function()
  retries = 0
  if reconnect.IsReconnecting then return reconnect:ReconnectAgain() end
  if reconnect.HasConnectLobbyServer then return end -- the player was back before this response
  if not login.bNeedSelectServer then
    openLobby()
  elseif login.CurServer then
    setStage('servers')
  else
    login:GetJsonServerList()
  end
end)

listen('Game_Server_List_Initial_End', function()
  if LoginFlow.stage == 'connecting' and login.bNeedSelectServer then setStage('servers') end
end)

listen('GameEnterServerNeedQueue', function()
  missedResponses = 0
  setStage('queue')
  login:GetJsonQueuePing()
end)

listen('GameGetQueuePingRes', function()
  missedResponses = 0
  if login.bIsEnterServerNeedQueue then
    setStage('queue', tostring(login.JsonQueuePingRes.data.Rank))
    callLater(5, function() login:GetJsonQueuePing() end)
  else
    setStage('connecting')
    login:GetJsonLobbyInfo()
  end
end)

listen('GameNetNotconnect', function()
  if LoginFlow.stage == 'reconnecting' then return reconnect:ReconnectAgain() end
  if LoginFlow.stage == 'queue' and missedResponses < maxMissedResponses then
    missedResponses = missedResponses + 1
    callLater(2, function() login:GetJsonQueuePing() end)
    return
  end
  local needsLoginService = { login = true, connecting = true, queue = true }
  if needsLoginService[LoginFlow.stage] then LoginFlow.LogOut(Text('login.no_service', login.strLobbyURL:match '^%a+://[^/]+')) end
end)

listen('GameAccountIsBan', function() LoginFlow.LogOut 'login.barred' end)

-- The end of messages about the progress of quests, such as "Logs (2/6)". The servers repeat them when the player enters a room.
local progress <const> = '%(%d+/%d+%)$'

-- The game reports rejected logins like all other messages for the player.
listen('GameMsg_ShowToast', function(event)
  local response = login.JsonGetLobbyInfo
  local isLoggingIn = LoginFlow.stage == 'connecting' or LoginFlow.stage == 'reconnecting'
  if isLoggingIn and response and event.Data == Text(errorKey(response.result_code)) then
    handleRejection(response.result_code, function() login:GetJsonLobbyInfo() end)
  elseif LoginFlow.onNote and not (LoginFlow.stage == 'entering' and event.Data:find(progress)) then
    LoginFlow.onNote(event.Data)
  end
end)

-- The lobby

listen('ConnectMsg_Lobby_Success', function()
  reconnect.HasConnectLobbyServer = true
  if reconnect.IsReconnecting then return end
  local account, request = login.JsonGetLobbyInfo.data, login.JsonLoginInfo
  Net.SendLobby('Client_Auth', {
    Token = account.Token,
    Accountid = account.Accountid,
    ClientId = request.ClientId,
    OpenId = request.OpenId,
    Platform = request.Platform,
  })
  expectResponse()
end)

listen('ConnectMsg_Lobby_Fail', function()
  if LoginFlow.stage == 'connecting' then LoginFlow.LogOut 'login.no_server' end
end)

-- Sets the player's name and voice. Otherwise, the game would use those of the account's first character.
local function useCharacter(role)
  if not role then return end
  game.GameData.mRoleSoundName = tonumber(role.sound_name) or 0
  CS.RoleManager.Instance:SetRoleNickName(role.name)
end

Net.Listen('Server_Auth_res', function(response)
  if response.err_code ~= 0 then
    LoginFlow.LogOut(reconnect.IsReconnecting and 'login.lost' or 'login.refused') -- "lost": the player was away for too long
  elseif reconnect.HasConnectGameServer then
    useCharacter(LoginFlow.CurrentRole())
  else
    LoginFlow.roles = response.role_base_info
    reconnect.mAccountHasRole = #LoginFlow.roles > 0
    setStage('roles')
  end
end)

Net.Listen('Server_ClientSetting_res', function(settings)
  if settings.err_code == 0 then CS.PlatformManager.Instance:JsonToOZRIData(settings.Data) end
end)

function LoginFlow.CreateRole(card)
  Net.SendLobby('Client_RoleCreate', { role_base_info = card })
  expectResponse()
end

function LoginFlow.DeleteRole(roleId)
  Net.SendLobby('Client_RoleDel', { role_id = roleId })
  expectResponse()
end

Net.Listen('Server_RoleDel_res', function(response)
  if response.err_code ~= 0 then
    setStage('roles', 'role.remains')
    return
  end
  for index, role in ipairs(LoginFlow.roles) do
    if role.role_id == response.role_id then table.remove(LoginFlow.roles, index) end
  end
  reconnect.mAccountHasRole = #LoginFlow.roles > 0
  setStage('roles')
end)

Net.Listen('Server_RoleCreate_res', function(response)
  local isCreated = response.err_code == 0
  if isCreated then
    table.insert(LoginFlow.roles, response.role_base_info)
    reconnect.mAccountHasRole = true
  end
  if LoginFlow.stage == 'entering' or LoginFlow.stage == 'room' then
    useCharacter(LoginFlow.CurrentRole()) -- the player didn't wait for the new character and chose another one
  else
    setStage('roles', not isCreated and 'role.refused.' .. response.err_code or nil)
  end
end)

local function findRole(roleId)
  for _, role in ipairs(LoginFlow.roles) do
    if role.role_id == roleId then return role end
  end
end

local enteringRoleId

-- Returns the character that is in the world or entering it. Nil if it isn't known.
function LoginFlow.CurrentRole()
  local current = login.mGameServerRoleInfo
  return findRole(enteringRoleId or current and current.role_id)
end

function LoginFlow.EnterGame(roleId)
  enteringRoleId = roleId
  setStage('entering')
  Net.SendLobby('Client_EnterGame', { role_id = roleId })
  expectResponse()
end

-- The game servers

local function openGame()
  local role = login.mGameServerRoleInfo
  local ip, port = (role and role.url or ''):match('^(.+):(%d+)$')
  if not ip then
    LoginFlow.LogOut 'login.no_server'
    return
  end
  setStage('entering')
  game.ConnectManager.serverIp = ip
  game.ConnectManager.Port = math.tointeger(port)
  reconnect.HasConnectGameServer = true -- so that the game reconnects if this fails
  game.ConnectManager:ConnectAsync()
end

Net.Listen('Server_EnterGame_res', function(response)
  if response.err_code == 0 then
    useCharacter(findRole(response.role_id)) -- a character that was just created may have replaced the name and voice
    openGame()
  else
    setStage('roles', 'role.stays')
  end
end)

listen('ConnectMsg_Connect_Success', function()
  if reconnect.IsReconnecting then return end
  local role = login.mGameServerRoleInfo
  if not role then
    LoginFlow.LogOut 'login.refused'
    return
  end
  Net.Send('Client_AuthGameRequest', { role_id = role.role_id, token = role.token })
  expectResponse()
end)

-- Called when the game has reached the lobby again, but not the room. The lobby knows where the player's room is now.
local function returnThroughLobby()
  reconnect:ReconnectSuccessEnd()
  game.ConnectManager:CloseGameConnect()
  LoginFlow.EnterGame(login.mGameServerRoleInfo.role_id)
end

-- The game connects to the lobby first, so an attempt that still has that connection has only missed the room.
listen('ConnectMsg_Connect_Fail', function()
  local isAttempt = reconnect.IReconnectProgress == CS.GNetReconnectManager.EmReconnectProgress.RECONNECT_AUTO_WAITTING
  if isAttempt and game.ConnectManager.LobbyConnect then returnThroughLobby() end
end)

Net.Listen('Server_AuthGameResponse', function(response)
  if response.code == 0 then
    reconnect:SendEnterGameNormalReq()
    expectResponse()
  elseif reconnect.IsReconnecting then
    returnThroughLobby() -- the connection was lost on the way to another room
  else
    LoginFlow.LogOut 'login.refused'
  end
end)

Net.Listen('Server_Enter_Game_Normal_Rsp', function(response)
  if response.errorcode ~= 0 then
    LoginFlow.LogOut 'login.refused'
    return
  end
  if reconnect.IsReconnecting then
    reconnect:ReconnectSuccessEnd()
    reconnect:CheckLatestResBackgroud() -- the servers may have been updated
  end
  setStage('entering')
  expectResponse(loadingTimeout)
end)

Net.Listen('Server_Enter_Room_Rsp', function(room)
  if room.error_code ~= 0 or LoginFlow.stage == 'entering' and not room.player then
    LoginFlow.LogOut 'login.refused'
    return
  end
  game.GameData.CurLevelData.CurPlayModel = room.roomtype
end)

listen('LevelMsg_LoadSceneComplete', function()
  lostEntries = 0
  setStage('room')
end)

-- Rooms can follow each other directly. If no room follows in the next frame, the player couldn't enter the next room.
listen('LevelMsg_ExitSceneComplete', function()
  if LoginFlow.stage ~= 'entering' then return end
  local change = stageChanges
  Task.Start(function()
    Task.Wait(0)
    if change == stageChanges and not game.LevelManager then LoginFlow.LogOut 'room.closed' end
  end)
end)

function LoginFlow.ChangeRoom(room)
  Net.Send('Client_Change_World_Req', { roomid = room })
  expectResponse()
end

-- The meadow is the first room.
listen('TaskEvent.QuitWorldByTaskEvent', function() LoginFlow.ChangeRoom 'meadow' end)

-- Travels to the player's home.
function LoginFlow.GoHome()
  Net.Send('Client_Change_World_Req', { roomtype = CS.WorldType.WorldHome })
  expectResponse()
end

-- Visits a friend's home. isNpc: the friend is an NPC, and role is the NPC's id
function LoginFlow.Visit(role, isNpc)
  Net.Send('Client_Join_Friend_Home', { roomid = role, isnpc = isNpc })
end

Net.Listen('Server_Join_Friend_Home_Rsp', function(response)
  if response.err_code == 0 then expectResponse() else LoginFlow.onNote(Text 'home.closed') end
end)

-- Enters a dungeon, on the floor where the player last left it. dungeon: its id, or nil for the last dungeon; level: the difficulty;
-- leader: the id of the character that leads the player's team
function LoginFlow.EnterDungeon(dungeon, level, leader)
  Net.Send('Client_Change_World_Req', {
    roomtype = CS.WorldType.WorldRoguelikeServer, personworldinfo = dungeon and { charpter = dungeon, mode = level },
    roomid = leader and ('%d'):format(leader),
  })
  expectResponse()
end

Net.Listen('Server_Change_World', function(response)
  if response.err_code ~= 0 then
    setStage('room', 'room.closed')
  elseif response.issame then
    setStage('entering')
    expectResponse(loadingTimeout)
  end
end)

listen('LevelMsg_ServerChangeWorldNewUrl', function()
  game.ConnectManager:CloseGameConnect()
  openGame()
end)

function LoginFlow.LeaveRoom()
  Net.Send('Client_Leave_Game')
  expectResponse()
end

Net.Listen('Server_Leave_Game', function()
  game:ForgetPlayer() -- friends see that the player is offline
  reconnect.HasConnectGameServer = false
  game.ConnectManager:CloseGameConnect()
  setStage('roles')
end)

-- Kicked players aren't reconnected. Otherwise, two players with the same account would keep kicking each other.

local function onKicked(reason)
  LoginFlow.LogOut(reason == 1 and 'login.elsewhere' or 'login.sent_out')
end

Net.Listen('Server_KickOff', function(notice) onKicked(notice.Status) end)
Net.Listen('Server_Kick_Player_Ntf', function(notice) onKicked(notice.reason) end)

-- Lost connections: the game tries to reconnect several times.

listen('GameDisconnectStart', function()
  if LoginFlow.stage == 'entering' then lostEntries = lostEntries + 1 end
  if lostEntries < maxLostEntries then
    setStage('reconnecting', LoginFlow.stage == 'reconnecting' and LoginFlow.message)
  else
    LoginFlow.LogOut 'login.lost'
  end
end)

-- Restarted servers have other addresses and don't know the player. The game logs in again before it makes further attempts.
listen('ConnectMsg_DisConnect', function()
  setStage('reconnecting', 'login.still_lost')
  login:GetJsonLobbyInfo()
end)

-- Another game runs the servers now. This client may not have noticed yet that its connections are lost.
listen('WorldMoved', function()
  reconnect:OnBeginReconnectProgress()
  login:GetJsonLobbyInfo()
end)

listen('Game_Reconnect_Show_LoginWnd', function() LoginFlow.LogOut 'login.lost' end)
listen('InvalidServerMsgNeedBack2Login', function() LoginFlow.LogOut 'login.lost' end)

return LoginFlow
