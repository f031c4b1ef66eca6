-- Between two steps of a lesson: the player does nothing else until the next one is shown, or the lesson has ended.

local Window = require 'Window'

local LockWnd = Window.Of 'MainWnd'

-- Whatever becomes of the lesson, nobody waits longer than so many seconds.
local longest <const> = 3

function LockWnd:Init()
  for _, event in ipairs { 'BGuide_Msg_UI_DoStepAction', 'BGuide_Msg_Destory_GuideNode' } do
    self:Hear(event, function() self:Close() end)
  end
end

function LockWnd:Shown()
  self:Every(longest, function() self:Close() end, 1)
end

return LockWnd
