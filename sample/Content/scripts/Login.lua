-- The way from a name and a password into the world. It shows nothing: windows call these functions, one after the other
-- and from a task, and show what they give back. Where something can fail, that is true, or false and why.

local Net, Task, Text = require 'Net', require 'Task', require 'Text'

local servers = CS.ServerManager.Instance
local reconnect = CS.GNetReconnectManager.Instance

local Login = {
  -- Called with the player's place in a server's queue and the seconds that it may still take.
  OnQueue = function(rank, seconds) end,
}

local function connections() return CS.GameApp.Instance.ConnectManager end

-- What the login service says to the request that is under way.
local function answerOfService()
  local event, data = Task.Until('GameGetLobbyInfoSuccess', 'GameReLoginLobbySuccess', 'GameEnterServerNeedQueue',
    'GameAccountIsBan', 'GameNetNotconnect', 'GameMsg_ShowToast')
  if event == 'GameMsg_ShowToast' then return false, data end
  if event == 'GameNetNotconnect' then return false, Text 'login.no_service' end
  if event == 'GameAccountIsBan' then return false, Text 'login.barred' end
  if event ~= 'GameEnterServerNeedQueue' then return true end

  while servers.bIsEnterServerNeedQueue do
    servers:GetJsonQueuePing()
    if Task.Until('GameGetQueuePingRes', 'GameNetNotconnect') == 'GameNetNotconnect' then
      return false, Text 'login.no_service'
    end
    local place = servers.JsonQueuePingRes.data
    Login.OnQueue(place.Rank, place.WaitSec)
    Task.Wait(1)
  end
  servers:GetJsonLobbyInfo()
  return answerOfService()
end

-- Afterwards Login.MustChooseServer says whether the player has to choose one, as newcomers do.
function Login.LogIn(name, password)
  servers:SetLastUserNamePassword(name, password)
  servers:InitJsonLoginInfo()
  local account = servers.JsonLoginInfo
  account.OpenId, account.Account, account.Passwrd = name, name, password
  servers:GetJsonLobbyInfo()
  return answerOfService()
end

function Login.MustChooseServer()
  return servers.bNeedSelectServer
end

function Login.ChooseServer(id)
  servers.CurServer, servers.iCurSelectServerID = servers:GetServerInfo(id), id
  servers:SetLastSelectServerId(id)
  servers:ReGetJsonLobbyInfo()
  return answerOfService()
end

-- Gives the list of the player's roles, which newcomers find empty.
function Login.EnterLobby()
  connections():ConnectAsyncLobby()
  if Task.Until('ConnectMsg_Lobby_Success', 'ConnectMsg_Lobby_Fail') == 'ConnectMsg_Lobby_Fail' then
    return false, Text 'login.no_server'
  end
  local account, pass = servers.JsonLoginInfo, servers.JsonGetLobbyInfo.data
  Net.SendLobby('Client_Auth', {
    Token = pass.Token, Accountid = pass.Accountid,
    ClientId = account.ClientId, OpenId = account.OpenId, Platform = account.Platform,
  })
  local _, answer = Task.Until 'Server_Auth_res'
  if answer.err_code ~= 0 then return false, Text 'login.refused' end
  reconnect.HasConnectLobbyServer = true
  return true, answer.role_base_info
end

-- Makes a role of what is given: { name = 'Wren', mod_id = 2 }.
function Login.CreateRole(role)
  Net.SendLobby('Client_RoleCreate', { role_base_info = role })
  local _, answer = Task.Until 'Server_RoleCreate_res'
  if answer.err_code ~= 0 then return false, Text 'role.refused' end
  return true, answer.role_base_info
end

-- Connects to the game server that the role is on. What follows, the game does itself: it loads the room and enters it.
function Login.EnterWorld(role)
  reconnect.mAccountHasRole = true
  Net.SendLobby('Client_EnterGame', { role_id = role.role_id })
  local _, pass = Task.Until 'Server_EnterGame_res'
  if pass.err_code ~= 0 then return false, Text 'login.refused' end
  return Login.ConnectGame(pass.role_id, pass.url, pass.token)
end

function Login.ConnectGame(roleId, url, token)
  local host, port = url:match '^(.*):(%d+)$'
  connections().serverIp, connections().Port = host, tonumber(port)
  connections():ConnectAsync()
  if Task.Until('ConnectMsg_Connect_Success', 'ConnectMsg_Connect_Fail') == 'ConnectMsg_Connect_Fail' then
    return false, Text 'login.no_server'
  end
  Net.Send('Client_AuthGameRequest', { role_id = roleId, token = token })
  local _, answer = Task.Until 'Server_AuthGameResponse'
  if answer.code ~= 0 then return false, Text 'login.refused' end
  reconnect.HasConnectGameServer = true
  reconnect:SendEnterGameNormalReq()
  return true
end

-- The game asks scripts for the kind of world it is in.
Net.Hear('Server_Enter_Room_Rsp', function(room)
  if room.error_code == 0 then CS.GameApp.Instance.GameData.CurLevelData.CurPlayModel = room.roomtype end
end)

-- Another server has the world that the player goes to.
Net.Hear('Server_Change_World', function(change)
  if change.issame or change.err_code ~= 0 or change.url == '' then return end
  Task.Start(function()
    connections():CloseGameConnect()
    Login.ConnectGame(change.role_id, change.url, change.token)
  end)
end)

return Login
