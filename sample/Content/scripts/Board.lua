-- The board of the players' community. It lies over the game and has scripts of its own; see "community" beside this folder.

local login = CS.ServerManager.Instance
local platform = CS.PlatformManager.Instance

-- Opens it, and tells it who plays.
return function()
  local account = login.JsonLoginInfo
  platform:SetCommunityUserData {
    openid = account.OpenId, name = CS.RoleManager.Instance:GetRoleNickName(), gameToken = account.Token or '', portrait = '',
    channelID = account.ChannelId,
  }
  platform:ShowCommunity()
end
