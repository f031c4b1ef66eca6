-- Windows that stand at the top for a moment, in nobody's way, and go by themselves: Brief.Of 'Task' makes one of that package.

local Window = require 'Window'

local Brief = {}

local seconds <const>, top <const> = 3, 134

function Brief.Of(package)
  local class = Window.Of(package)
  function class:Shown(values)
    Window.Shown(self, values)
    self.window.Touchable = false
    self.window:SetXY(self.window.X, top)
    self:Every(seconds, function() self:Close() end, 1)
  end
  return class
end

return Brief
