-- Short messages at the top of the screen that close by themselves, and are hidden while the player uses another window.
-- Banner.Of 'Task' creates a window class for the package "Task".

local Window = require 'Window'

-- top: the distance from the upper edge of the screen. The short messages of NoteWnd fit above.
local Banner = { top = 134 }

-- How many seconds a message is visible.
local seconds <const> = 3

-- The windows in this place.
local windows <const> = { 'TaskTipsWnd', 'MessageNotificationWnd', 'FirstGetItemWnd', 'GetItemWnd' }

-- Whether a message is in this place, so that others have to wait.
function Banner.IsOpen()
  for _, window in ipairs(windows) do
    if uiMgr:IsShowing(window) then return true end
  end
  return false
end

function Banner.Of(package)
  local class = Window.Of(package)
  function class:Shown(values)
    Window.Shown(self, values)
    self.window.Touchable = false
    self.window:SetXY(self.window.X, Banner.top)
    local remaining = seconds
    local function update()
      self.view.Visible = not uiMgr:TopWindow()
      if self.view.Visible then remaining = remaining - CS.Clock.FrameTime end
      if remaining <= 0 then self:Close() end
    end
    update()
    self:Every(0, update)
    self:OnEvent('Game_Language_Changed', function() self:Close() end) -- its text is in the previous language
  end
  return class
end

return Banner
