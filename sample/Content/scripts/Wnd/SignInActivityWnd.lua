-- The daily gift: see SignIn.lua.

local Window = require 'Window'
local Net = require 'Net'

local SignInActivityWnd = Window.Of 'Task'
SignInActivityWnd.interrupts = true

function SignInActivityWnd:Init()
  self:OnClick('take', function()
    Net.Send 'Client_Activity_SignIn_Req'
    self:Close()
  end)
  self:OnKey('Escape', function() self:Close() end)
end

return SignInActivityWnd
