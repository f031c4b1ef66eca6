-- The community board. It opens above the game and has its own scripts, in the folder "community" beside this one.

local Presses = require 'Presses'
local Task = require 'Task'

local login = CS.ServerManager.Instance
local platform = CS.PlatformManager.Instance

return function()
  local account = login.JsonLoginInfo
  platform:SetCommunityUserData {
    openid = account.OpenId, name = CS.RoleManager.Instance:GetRoleNickName(), gameToken = account.Token or '', portrait = '',
    channelID = account.ChannelId,
  }
  platform:ShowCommunity()
  Task.Start(function()
    while platform.CommunityIsOpen do Task.Wait(0) end
    Presses.IgnoreRepetition()
  end)
end
