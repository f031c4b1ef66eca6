-- Shows the way from the login into the world: for each stage of LoginFlow the window that belongs to it.

local LoginFlow = require 'LoginFlow'

local WayIn = {}

local windows = {
  login = 'LoginWnd', asking = 'LoginWnd', servers = 'LoginWnd', queue = 'LoginWnd',
  roles = 'RoleWnd',
  entering = 'LoadingWnd',
  room = 'MainWnd',
}

local current

-- Who has one role enters with it; the others make or choose one.
local function hasOnlyRole()
  return #LoginFlow.roles == 1 and LoginFlow.message == ''
end

function LoginFlow.onStage(stage, message)
  if stage == 'reconnecting' then return end -- the game says so itself
  if stage == 'roles' and hasOnlyRole() then
    LoginFlow.EnterGame(LoginFlow.roles[1].role_id)
    return
  end
  local wanted = windows[stage]
  if current and current ~= wanted then uiMgr:CloseWindow(current, true, true) end
  current = wanted
  if current then uiMgr:OpenWindow(current, true, stage, message) end
end

-- A level takes all windows with it, also when it makes room for the next one.
CS.GameApp.Instance:AddEventListener('LevelMsg_ExitSceneComplete', function()
  if LoginFlow.stage == 'entering' then LoginFlow.onStage('entering', LoginFlow.message) end
end)

function WayIn.Begin()
  -- The game has something to say.
  CS.GameApp.Instance:AddEventListener('GameMsg_ShowToast', function(event)
    if LoginFlow.stage ~= 'asking' then uiMgr:OpenWindow('NoteWnd', true, event.Data) end
  end)
  LoginFlow.onStage('login', '')
end

return WayIn
