-- The first script. The game runs it once and then calls the global functions below.

local SafeCall, Task = require 'SafeCall', require 'Task'

Net = require 'Net' -- the game passes messages of the servers to Net.OnAck
uiMgr = require 'UIManager'
UI_Tag = { HomeLevelupWnd = 'HomeLevelupWnd' } -- windows that the game opens

-- Errors in one script are shown on the screen, and the others still start.
local function runScript(name, entryPoint)
  local succeeded, problem = SafeCall(name, function()
    local script = require(name)
    if entryPoint then script[entryPoint]() end
  end)
  if not succeeded then CS.FairyUtils.Instance:ShowProblem(name .. ': ' .. problem) end
end

-- Called right after this script.
function DoLaunch()
end

-- Called as soon as windows can be shown.
function InitUI()
  local fairy, settings = CS.FairyUtils.Instance, CS.UISettings
  for _, package in ipairs { 'Common', 'Resources', 'MiniMap', 'Homeland' } do fairy:AddPackage(package, package) end
  settings.VerticalScrollBar = 'ui://Common/ScrollBar'
  settings.TooltipsWindow = 'ui://Common/Tooltip'
  settings.PopupMenu = 'ui://Common/ComboList'
  settings.ModalWaiting = 'ui://Common/Waiting'
  uiMgr.ListenToInput()
  settings.ButtonSound = 'UI/click'
  CS.FriendsManager.GetInstance():ReadFriendsExcelData()
  for _, name in ipairs {
    'Notices', 'Quests', 'MapSigns', 'Building', 'Harvests', 'SignIn', 'Dungeon', 'Guild', 'Model.HeadBoaderModel', 'Sounds', 'Quit',
  } do
    runScript(name)
  end
  runScript('LoginWindows', 'Start')
  runScript 'PlatformNotices'
end

-- Called in each frame, with the seconds of game time since the start.
function Update(seconds)
  Task.Update(seconds)
end

-- Called once at the end.
function OnDestroy()
end
