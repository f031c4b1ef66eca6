-- Shows the way from the login into the world: for each stage of LoginFlow the window that belongs to it.

local LoginFlow, Task = require 'LoginFlow', require 'Task'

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

-- Music plays from the login until a room ends it with its own.
local hasMusic = false

local function playMusic()
  if hasMusic then return end
  hasMusic = true
  Task.Start(function()
    -- At the game's start the sounds come a little later than the first window.
    while hasMusic and not CS.SoundManager.Instance:PlayBGM('music/login') do Task.Wait(0) end
  end)
end

-- So many frames the window behind the curtain takes to show what is in the world.
local readyAfter <const> = 4

-- Whatever hides the world goes once the window behind it is complete.
local function openCurtain(wnd, curtain)
  local function isDrawn()
    for _, button in ipairs { 'menu', 'friends', 'craft', 'bag' } do
      local picture = wnd:Child(button .. '.icon').Texture
      if not picture or not picture.Native then return false end
    end
    return true
  end
  CS.GameApp.PlayerWaits = true
  Task.Start(function()
    for _ = 1, readyAfter do Task.Wait(0) end
    local latest = CS.Clock.GameTime + 2
    while not wnd.window.Disposed and not isDrawn() and CS.Clock.GameTime < latest do Task.Wait(0) end
    if current == curtain then return end
    CS.GameApp.PlayerWaits = false
    uiMgr:CloseWindow(curtain, true, true)
  end)
end

function LoginFlow.onStage(stage, message)
  print('The way in: ' .. stage, message)
  CS.GameApp.PlayerWaits = stage == 'asking' or stage == 'entering'
  if stage == 'reconnecting' then
    -- The game shows its box anew for each series of attempts, above the window that was there.
    uiMgr:CloseWindow('LostWnd', true)
    uiMgr:OpenWindow('LostWnd', true, { message = message })
    return
  end
  CS.GRoot.Instance:CloseModalWait()
  uiMgr:CloseWindow('LostWnd', true)
  if stage == 'login' then known = 0 end
  if stage == 'roles' and setsOut() then
    LoginFlow.EnterGame(LoginFlow.roles[1].role_id)
    return
  end
  if stage == 'room' then hasMusic = false end
  local wanted = windows[stage]
  if stage ~= 'room' and stage ~= 'entering' then playMusic() end
  local last = current
  current = wanted

  -- Figures in a window that still fades below the curtain would hide parts of the one on it.
  if last and last ~= wanted and wanted ~= 'MainWnd' then uiMgr:CloseWindow(last, true, wanted ~= 'LoadingWnd') end

  -- The curtain is drawn seldom while the world is loaded: half faded in, it would show what falls to pieces behind it.
  local wnd = current and uiMgr:OpenWindow(current, current ~= 'LoadingWnd', stage, message)
  if last and wanted == 'MainWnd' and last ~= wanted then openCurtain(wnd, last) end
end

-- A room takes its music along, and the next one's begins when that is there.
CS.GameApp.Instance:AddEventListener('LevelMsg_ExitSceneComplete', function()
  hasMusic = false
  if LoginFlow.stage == 'entering' then playMusic() end
end)

function LoginFlow.onNote(text)
  uiMgr:OpenWindow('NoteWnd', true, text)
end

function WayIn.Begin()
  LoginFlow.onStage('login', '')
end

return WayIn
