-- The way from a player's name into a room, and back to the login when that fails.
--
-- It shows nothing itself. A window sets LoginFlow.onStage, which hears each stage and what there is to say about it,
-- and LoginFlow.onNote, which hears what else the game has to say. It calls the functions that start with a capital when
-- the player has decided:
--
--   login -> asking -> servers, queue -> roles -> entering -> room
--
-- From everywhere it can go back to the login, or to reconnecting, which ends by itself.

local json = require 'rapidjson'
local Net, Task, Text = require 'Net', require 'Task', require 'Text'

local LoginFlow = {
  stage = 'login',
  message = '',
  roles = {}, -- cards as in Role_Base_Info
}

-- Seconds that a server may take for an answer, on a busy machine too, and for a room.
local patience <const>, loading <const> = 30, 60

-- So often the line may break on the way into a room before the player is asked to log in again.
local mostLostEntries <const> = 3

local game = CS.GameApp.Instance
local login = CS.ServerManager.Instance
local reconnect = CS.GNetReconnectManager.Instance

-- Who waits in front of a full server keeps his place while so many answers in a row don't come.
local mostMissed <const> = 5

-- When too many log in from where the player is, he needn't do it again himself so often.
local tooMany <const>, mostTurns <const> = 5, 10

local steps, lostEntries, missed, turns = 0, 0, 0, 0

-- How reports name the stages of the way in. Each is reported once.
local events = CS.PlatformReportEvent
local unreported = {
  asking = events.APPFLYER_UI_login,
  servers = events.APPFLYER_UI_server_select,
  roles = events.APPFLYER_Login,
  room = events.APPFLYER_UI_enter,
}

local function on(event, handle)
  game:AddEventListener(event, handle)
end

local function go(stage, message)
  steps = steps + 1
  if unreported[stage] then
    CS.PlatformManager.Instance:LuaReportEvent(unreported[stage], CS.PlatformChannel.AppsFlyer, nil)
    unreported[stage] = nil
  end
  LoginFlow.stage = stage
  LoginFlow.message = message or ''
  if LoginFlow.onStage then LoginFlow.onStage(stage, LoginFlow.message) end
end

-- Calls back unless something else has happened by then.
local function later(seconds, callback)
  steps = steps + 1
  local step = steps
  Task.Start(function()
    Task.Wait(seconds)
    if step == steps then callback() end
  end)
end

local function await(seconds)
  later(seconds or patience, function()
    -- Once the server has said what is in a room, the game gets there by itself, however long this machine takes.
    if CS.GameApp.isSyncLoading then await(seconds) else LoginFlow.LogOut(Text 'login.no_answer') end
  end)
end

-- The login service: who is it, and where to?

-- What the code of a refusal means.
local function refusal(code) return Text(10400000 + math.abs(code)) end

-- Somebody was refused. That too many log in from where he is passes by itself.
local function refuse(code, tryAgain)
  turns = turns + 1
  if code ~= tooMany or turns > mostTurns then return LoginFlow.LogOut(refusal(code)) end
  later(1, tryAgain)
end

-- Name and password until they have proved right: by a mistake nobody loses those that the game remembers for him.
local typed

function LoginFlow.LogIn(name, password)
  typed = { name, password }
  login:InitJsonLoginInfo()
  local request = login.JsonLoginInfo
  request.OpenId, request.Account, request.Passwrd = name, name, password
  go('asking')
  login:GetJsonLobbyInfo()
end

-- Makes an account and logs in with it. To log in is not enough: a mistyped name would become an empty account.
function LoginFlow.SignUp(name, password)
  go('asking')
  local step = steps
  local service = login.strLobbyURL:gsub('[^/]+$', 'SignUp')
  login:GetHttpDataByJson(service, json.encode { Account = name, Passwrd = password }, function(answer)
    if step ~= steps then return end
    local result = json.decode(answer).result_code
    if result == 0 then return LoginFlow.LogIn(name, password) end
    refuse(result, function() LoginFlow.SignUp(name, password) end)
  end)
end

-- What the platform says of a login when it hasn't answered at all.
local unanswered <const> = 6

-- With an account of the platform: 'Guest' is the one that it keeps for this machine.
function LoginFlow.LogInWith(channel)
  typed = nil
  go('asking')
  local step = steps
  CS.PlatformManager.Instance:Login(channel, function(account)
    if step ~= steps then return end
    if account.retCode ~= 0 then
      LoginFlow.LogOut(Text(account.retCode == unanswered and 'login.no_answer' or 'login.refused'))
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
  go('asking')
  login:ReGetJsonLobbyInfo()
end

function LoginFlow.LogOut(message)
  reconnect:ResetReconnectManager()
  game:ForgetPlayer() -- friends hear that he goes
  game.ConnectManager:CloseAllConnect()
  game:ExitLevel()
  lostEntries, turns = 0, 0
  go('login', message)
end

-- The player goes himself: whoever sits down next doesn't find his password.
function LoginFlow.Leave()
  login:SetLastUserNamePassword(login:GetLastUserName(), '')
  LoginFlow.LogOut()
end

local function openLobby()
  go('asking')
  game.ConnectManager:ConnectAsyncLobby()
end

on('GameReLoginLobbySuccess', openLobby)

on('GameGetLobbyInfoSuccess', function()
  if typed then login:SetLastUserNamePassword(table.unpack(typed)) end
  typed = nil
  if not login.bNeedSelectServer then
    openLobby()
  elseif login.CurServer then
    go('servers')
  else
    login:GetJsonServerList()
  end
end)

on('Game_Server_List_Initial_End', function()
  if LoginFlow.stage == 'asking' and login.bNeedSelectServer then go('servers') end
end)

on('GameEnterServerNeedQueue', function()
  missed = 0
  go('queue')
  login:GetJsonQueuePing()
end)

on('GameGetQueuePingRes', function()
  if LoginFlow.stage ~= 'queue' then return end
  missed = 0
  if login.bIsEnterServerNeedQueue then
    go('queue', tostring(login.JsonQueuePingRes.data.Rank))
    later(5, function() login:GetJsonQueuePing() end)
  else
    go('asking')
    login:GetJsonLobbyInfo()
  end
end)

on('GameNetNotconnect', function()
  if LoginFlow.stage == 'queue' and missed < mostMissed then
    missed = missed + 1
    later(2, function() login:GetJsonQueuePing() end)
    return
  end
  local asks = { login = true, asking = true, queue = true }
  if asks[LoginFlow.stage] then LoginFlow.LogOut(Text('login.no_service', login.strLobbyURL:match '^%a+://[^/]+')) end
end)

on('GameAccountIsBan', function() LoginFlow.LogOut(Text 'login.barred') end)

-- The game says why somebody was refused as it says everything else, such as what he wants to be reminded of.
on('GameMsg_ShowToast', function(event)
  local answer = login.JsonGetLobbyInfo
  if LoginFlow.stage == 'asking' and answer and event.Data == refusal(answer.result_code) then
    refuse(answer.result_code, function() login:GetJsonLobbyInfo() end)
  elseif LoginFlow.stage ~= 'entering' and LoginFlow.onNote then -- before that, the servers tell again what is long known
    LoginFlow.onNote(event.Data)
  end
end)

-- The lobby: with which role?

on('ConnectMsg_Lobby_Success', function()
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
  await()
end)

on('ConnectMsg_Lobby_Fail', function()
  if LoginFlow.stage == 'asking' then LoginFlow.LogOut(Text 'login.no_server') end
end)

-- Whatever the account's first role is called, which the game takes by itself.
local function playAs(role)
  if not role then return end
  game.GameData.mRoleSoundName = tonumber(role.sound_name) or 0
  CS.RoleManager.Instance:SetRoleNickName(role.name)
end

Net.Hear('Server_Auth_res', function(answer)
  if answer.err_code ~= 0 then
    LoginFlow.LogOut(Text(reconnect.IsReconnecting and 'login.lost' or 'login.refused')) -- he was away for too long
  elseif reconnect.HasConnectGameServer then
    playAs(LoginFlow.Role())
  else
    LoginFlow.roles = answer.role_base_info
    reconnect.mAccountHasRole = #LoginFlow.roles > 0
    go('roles')
  end
end)

-- What the platform's pages told of the player before.
Net.Hear('Server_ClientSetting_res', function(kept)
  if kept.err_code == 0 then CS.PlatformManager.Instance:JsonToOZRIData(kept.Data) end
end)

function LoginFlow.CreateRole(card)
  Net.SendLobby('Client_RoleCreate', { role_base_info = card })
  await()
end

function LoginFlow.DeleteRole(roleId)
  Net.SendLobby('Client_RoleDel', { role_id = roleId })
  await()
end

Net.Hear('Server_RoleDel_res', function(answer)
  if answer.err_code ~= 0 then
    go('roles', Text 'role.remains')
    return
  end
  for place, role in ipairs(LoginFlow.roles) do
    if role.role_id == answer.role_id then table.remove(LoginFlow.roles, place) end
  end
  reconnect.mAccountHasRole = #LoginFlow.roles > 0
  go('roles')
end)

Net.Hear('Server_RoleCreate_res', function(answer)
  if answer.err_code ~= 0 then
    go('roles', Text('role.refused.' .. answer.err_code))
    return
  end
  table.insert(LoginFlow.roles, answer.role_base_info)
  reconnect.mAccountHasRole = true
  go('roles')
end)

-- By its number, the card of a role that the player has.
local function find(roleId)
  for _, role in ipairs(LoginFlow.roles) do
    if role.role_id == roleId then return role end
  end
end

local entering

-- The card of the role that is in the world, or on its way there, if it is known.
function LoginFlow.Role()
  local current = login.mGameServerRoleInfo
  return find(entering or current and current.role_id)
end

function LoginFlow.EnterGame(roleId)
  entering = roleId
  go('entering')
  Net.SendLobby('Client_EnterGame', { role_id = roleId })
  await()
end

-- The game server: into a room, and on to others.

local function openGame()
  local role = login.mGameServerRoleInfo
  local ip, port = (role and role.url or ''):match('^(.+):(%d+)$')
  if not ip then
    LoginFlow.LogOut(Text 'login.no_server')
    return
  end
  go('entering')
  game.ConnectManager.serverIp = ip
  game.ConnectManager.Port = math.tointeger(port)
  reconnect.HasConnectGameServer = true -- should it fail, it is tried again
  game.ConnectManager:ConnectAsync()
end

Net.Hear('Server_EnterGame_res', function(answer)
  if answer.err_code == 0 then
    playAs(find(answer.role_id)) -- the answer about another role may have come meanwhile
    openGame()
  else
    go('roles', Text 'role.stays')
  end
end)

on('ConnectMsg_Connect_Success', function()
  if reconnect.IsReconnecting then return end
  local role = login.mGameServerRoleInfo
  if not role then
    LoginFlow.LogOut(Text 'login.refused')
    return
  end
  Net.Send('Client_AuthGameRequest', { role_id = role.role_id, token = role.token })
  await()
end)

Net.Hear('Server_AuthGameResponse', function(answer)
  if answer.code == 0 then
    reconnect:SendEnterGameNormalReq()
    await()
  elseif reconnect.IsReconnecting then
    -- The line was lost on the way to another room. The lobby knows where that is.
    reconnect:ReconnectSuccessEnd()
    game.ConnectManager:CloseGameConnect()
    LoginFlow.EnterGame(login.mGameServerRoleInfo.role_id)
  else
    LoginFlow.LogOut(Text 'login.refused')
  end
end)

Net.Hear('Server_Enter_Game_Normal_Rsp', function(answer)
  if answer.errorcode ~= 0 then
    LoginFlow.LogOut(Text 'login.refused')
    return
  end
  if reconnect.IsReconnecting then
    reconnect:ReconnectSuccessEnd()
    reconnect:CheckLatestResBackgroud() -- the servers may have come back with newer tables
  end
  go('entering')
  await(loading)
end)

Net.Hear('Server_Enter_Room_Rsp', function(room)
  if room.error_code ~= 0 or LoginFlow.stage == 'entering' and not room.player then
    LoginFlow.LogOut(Text 'login.refused')
    return
  end
  game.GameData.CurLevelData.CurPlayModel = room.roomtype
end)

on('LevelMsg_LoadSceneComplete', function()
  lostEntries = 0
  go('room')
end)

-- The way may lead from one room straight into the next. When there is no next one by then, it couldn't be entered.
on('LevelMsg_ExitSceneComplete', function()
  if LoginFlow.stage ~= 'entering' then return end
  local step = steps
  Task.Start(function()
    Task.Wait(0)
    if step == steps and not game.LevelManager then LoginFlow.LogOut(Text 'room.closed') end
  end)
end)

function LoginFlow.ChangeRoom(room)
  Net.Send('Client_Change_World_Req', { roomid = room })
  await()
end

on('TaskEvent.QuitWorldByTaskEvent', function() LoginFlow.ChangeRoom 'meadow' end)

-- To the player's own land.
function LoginFlow.GoHome()
  Net.Send('Client_Change_World_Req', { roomtype = CS.WorldType.WorldHome })
  await()
end

-- To that of a friend. isPerson: he is no player, but one of the land's people, with a number of his own
function LoginFlow.Visit(role, isPerson)
  Net.Send('Client_Join_Friend_Home', { roomid = role, isnpc = isPerson })
end

Net.Hear('Server_Join_Friend_Home_Rsp', function(answer)
  if answer.err_code == 0 then await() else LoginFlow.onNote(Text 'home.closed') end
end)

-- Down into the cellar, where the player was there last. dungeon: the number of another way down; level: how hard it is to be;
-- leader: the role that leads the player's team there
function LoginFlow.GoDown(dungeon, level, leader)
  Net.Send('Client_Change_World_Req', {
    roomtype = CS.WorldType.WorldRoguelikeServer, personworldinfo = dungeon and { charpter = dungeon, mode = level },
    roomid = leader and ('%d'):format(leader),
  })
  await()
end

Net.Hear('Server_Change_World', function(answer)
  if answer.err_code ~= 0 then
    go('room', Text 'room.closed')
  elseif answer.issame then
    go('entering')
    await(loading)
  end
end)

on('LevelMsg_ServerChangeWorldNewUrl', function()
  game.ConnectManager:CloseGameConnect()
  openGame()
end)

function LoginFlow.LeaveRoom()
  Net.Send('Client_Leave_Game')
  await()
end

Net.Hear('Server_Leave_Game', function()
  game:ForgetPlayer() -- friends hear that he goes
  reconnect.HasConnectGameServer = false
  game.ConnectManager:CloseGameConnect()
  go('roles')
end)

-- Who is sent out stays out: another player of the account would be sent out in turn.

local function sentOut(reason)
  LoginFlow.LogOut(Text(reason == 1 and 'login.elsewhere' or 'login.sent_out'))
end

Net.Hear('Server_KickOff', function(notice) sentOut(notice.Status) end)
Net.Hear('Server_Kick_Player_Ntf', function(notice) sentOut(notice.reason) end)

-- Lost lines: the game takes them up again by itself, as long as there is hope.

on('GameDisconnectStart', function()
  if LoginFlow.stage == 'entering' then lostEntries = lostEntries + 1 end
  if lostEntries < mostLostEntries then
    go('reconnecting', LoginFlow.stage == 'reconnecting' and Text 'login.still_lost')
  else
    LoginFlow.LogOut(Text 'login.lost')
  end
end)

on('ConnectMsg_DisConnect', function() reconnect:ReconnectAgain() end)
on('Game_Reconnect_Show_LoginWnd', function() LoginFlow.LogOut(Text 'login.lost') end)
on('WorldMoved', function() LoginFlow.LogOut(Text 'login.host_left') end)
on('InvalidServerMsgNeedBack2Login', function() LoginFlow.LogOut(Text 'login.lost') end)

return LoginFlow
