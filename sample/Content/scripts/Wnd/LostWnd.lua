-- Shown while the game is reconnecting, with a button that leads back to the login.

local Window = require 'Window'
local LoginFlow = require 'LoginFlow'

local LostWnd = Window.Of 'Login'
LostWnd.interrupts = true

function LostWnd:Init()
  self:OnClick('leave', function() LoginFlow.LogOut() end)
end

return LostWnd
