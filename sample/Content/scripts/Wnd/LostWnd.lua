-- The way back to the login while the game is reconnecting.

local Window = require 'Window'
local LoginFlow = require 'LoginFlow'

local LostWnd = Window.Of 'Login'

function LostWnd:Init()
  self:OnClick('leave', function() LoginFlow.LogOut() end)
end

return LostWnd
