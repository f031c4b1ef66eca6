-- Short messages at the top of the screen that close by themselves, and are hidden while the player uses another window.
-- Banner.Of 'Task' creates a window class for the package "Task".

local Guide = require 'Guide'
local Window = require 'Window'

local Banner = {}

-- How many seconds a message is visible, and the seconds between two updates of its position.
local seconds <const>, updateInterval <const> = 3, 0.2

-- The distance from the upper edge of the screen, and from the text of a tutorial above the message. A short message of NoteWnd fits
-- between them.
local top <const>, gap <const> = 134, 72

function Banner.Of(package)
  local class = Window.Of(package)
  function class:Shown(values)
    Window.Shown(self, values)
    self.window.Touchable = false
    local remaining = seconds
    local function updatePosition()
      self.window:SetXY(self.window.X, math.max(top, Guide.bottom + gap))
      self.view.Visible = not uiMgr:TopWindow()
    end
    updatePosition()
    self:Every(updateInterval, function()
      updatePosition()
      if self.view.Visible then remaining = remaining - updateInterval end
      if remaining <= 0 then self:Close() end
    end)
    self:OnEvent('Game_Language_Changed', function() self:Close() end) -- its text is in the previous language
  end
  return class
end

return Banner
