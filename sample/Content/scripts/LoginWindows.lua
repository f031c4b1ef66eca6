-- Opens the window for each stage of LoginFlow, from the login to the world.

local LoginFlow, Task, Text = require 'LoginFlow', require 'Task', require 'Text'

local LoginWindows = {}

local windows = {
  login = 'LoginWnd', connecting = 'LoginWnd', servers = 'LoginWnd', queue = 'LoginWnd',
  roles = 'RoleWnd',
  entering = 'LoadingWnd',
  room = 'MainWnd',
}

-- The name of the open window.
local current

-- How many characters the player had when the stage "roles" last began; 0 at the login.
local previousCount

-- Whether to enter the game without asking: the player has only one character, and has just logged in or created it.
local function entersDirectly()
  local before = previousCount
  previousCount = #LoginFlow.roles
  return before == 0 and previousCount == 1 and LoginFlow.message == ''
end

-- Whether the music of the login is playing, or about to start. It continues until a room starts its own music.
local isMusicPlaying = false

local function playMusic()
  if isMusicPlaying then return end
  isMusicPlaying = true
  Task.Start(function()
    -- The first window opens a moment before the sounds are loaded.
    while isMusicPlaying and not CS.SoundManager.Instance:PlayBGM('music/login') do Task.Wait(0) end
  end)
end

-- The main window needs this many frames until it shows what is in the world.
local framesUntilReady <const> = 4

-- Closes the loading screen or other window in front of the world as soon as the main window is complete.
local function revealWorld(wnd, oldWindow)
  local function isDrawn()
    for _, button in ipairs { 'menu', 'friends', 'craft', 'bag' } do
      local image = wnd:Child(button .. '.icon').Texture
      if not image or not image.Native then return false end
    end
    return true
  end
  CS.GameApp.PlayerWaits = true
  Task.Start(function()
    for _ = 1, framesUntilReady do Task.Wait(0) end
    local deadline = CS.Clock.GameTime + 2
    while not wnd.window.Disposed and not isDrawn() and CS.Clock.GameTime < deadline do Task.Wait(0) end
    if current == oldWindow then return end
    CS.GameApp.PlayerWaits = false
    uiMgr:CloseWindow(oldWindow, true, true)
  end)
end

function LoginFlow.onStage(stage, message)
  print('Login stage: ' .. stage, message)
  CS.GameApp.PlayerWaits = stage == 'connecting' or stage == 'entering'
  if stage == 'reconnecting' then
    -- Each series of attempts opens the game's wait box again. Reopen this window, so that it stays in front.
    uiMgr:CloseWindow('LostWnd', true)
    uiMgr:OpenWindow('LostWnd', true, { message = Text(message) })
    return
  end
  CS.GRoot.Instance:CloseModalWait()
  uiMgr:CloseWindow('LostWnd', true)
  if stage == 'login' then previousCount = 0 end
  if stage == 'roles' and entersDirectly() then
    LoginFlow.EnterGame(LoginFlow.roles[1].role_id)
    return
  end
  if stage == 'room' then isMusicPlaying = false end
  if stage == 'room' and uiMgr:IsShowing 'MainWnd' then return LoginFlow.onNote(Text(message)) end -- the player couldn't leave the room
  local nextWindow = windows[stage]
  if stage ~= 'room' and stage ~= 'entering' then playMusic() end
  local lastWindow = current
  current = nextWindow

  -- If the loading screen follows, close the last window at once: characters in a fading window would cover the loading screen.
  if lastWindow and lastWindow ~= nextWindow and nextWindow ~= 'MainWnd' then
    uiMgr:CloseWindow(lastWindow, true, nextWindow ~= 'LoadingWnd')
  end

  -- Few frames are drawn while the world loads. A loading screen that fades in would show how the old world is removed.
  local wnd = current and uiMgr:OpenWindow(current, current ~= 'LoadingWnd', stage, message)
  if lastWindow and nextWindow == 'MainWnd' and lastWindow ~= nextWindow then revealWorld(wnd, lastWindow) end
end

-- The music stops with the room, and the next room starts its own when it is loaded.
CS.GameApp.Instance:AddEventListener('LevelMsg_ExitSceneComplete', function()
  isMusicPlaying = false
  if LoginFlow.stage == 'entering' then playMusic() end
end)

-- During a loading screen, messages wait for its end.
function LoginFlow.onNote(text)
  Task.Start(function()
    while uiMgr:IsShowing 'LoadingWnd' do Task.Wait(0.2) end
    uiMgr:OpenWindow('NoteWnd', true, text)
  end)
end

function LoginWindows.Start()
  LoginFlow.onStage('login', '')
end

return LoginWindows
