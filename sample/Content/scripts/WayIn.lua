-- Shows the way from the login into the world: for each stage of LoginFlow the window that belongs to it.

local LoginFlow = require 'LoginFlow'

local WayIn = {}

local windows = {
  login = 'LoginWnd', asking = 'LoginWnd', servers = 'LoginWnd', queue = 'LoginWnd',
  roles = 'RoleWnd',
  entering = 'LoadingWnd',
  room = 'MainWnd',
}

-- The window that is shown, and how many roles the player had here before.
local current, known

-- Who comes with one role, or makes the first, enters with it; the others make or choose one.
local function setsOut()
  local before = known
  known = #LoginFlow.roles
  return before == 0 and known == 1 and LoginFlow.message == ''
end

function LoginFlow.onStage(stage, message)
  print('The way in: ' .. stage)
  if stage == 'reconnecting' then return end -- the game says so itself, in a box that is closed here
  CS.GRoot.Instance:CloseModalWait()
  if stage == 'login' then known = 0 end
  if stage == 'roles' and setsOut() then
    LoginFlow.EnterGame(LoginFlow.roles[1].role_id)
    return
  end
  local wanted = windows[stage]
  if current and current ~= wanted then uiMgr:CloseWindow(current, true, true) end
  current = wanted
  if current then uiMgr:OpenWindow(current, true, stage, message) end
end

function LoginFlow.onNote(text)
  uiMgr:OpenWindow('NoteWnd', true, text)
end

function WayIn.Begin()
  LoginFlow.onStage('login', '')
end

return WayIn
