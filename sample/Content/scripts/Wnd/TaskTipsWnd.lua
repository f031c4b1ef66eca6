-- A task that matters: its name stands over the world for a moment.

local Window = require 'Window'

local TaskTipsWnd = Window.Of 'Task'

local seconds <const> = 2

function TaskTipsWnd:Shown(tips)
  self.window.Touchable = false
  self.window:SetXY(self.window.X, 150)
  if not tips then return end
  self:Draw(tips)
  self:Every(seconds, function() self:Close() end, 1)
end

return TaskTipsWnd
