-- Blocks the game between two steps of a tutorial.

local Window = require 'Window'

local LockWnd = Window.Of 'MainWnd'

-- Seconds after which the game continues, even if the tutorial has failed.
local maxSeconds <const> = 3

function LockWnd:Init()
  for _, event in ipairs { 'BGuide_Msg_UI_DoStepAction', 'BGuide_Msg_Destory_GuideNode' } do
    self:OnEvent(event, function() self:Close() end)
  end
end

function LockWnd:Shown()
  self:After(maxSeconds, function() self:Close() end)
end

return LockWnd
