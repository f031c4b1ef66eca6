-- Windows that stand at the top for a moment, in nobody's way, and go by themselves: Brief.Of 'Task' makes one of that package.
-- They wait unseen while the player does something in another window.

local Window = require 'Window'

local Brief = {}

local seconds <const>, top <const> = 3, 134
local step <const> = 0.2

function Brief.Of(package)
  local class = Window.Of(package)
  function class:Shown(values)
    Window.Shown(self, values)
    self.window.Touchable = false
    self.window:SetXY(self.window.X, top)
    local left = seconds
    self:Every(step, function()
      self.view.Visible = not uiMgr:Uppermost()
      if self.view.Visible then left = left - step end
      if left <= 0 then self:Close() end
    end)
  end
  return class
end

return Brief
