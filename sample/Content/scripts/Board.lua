-- The board of the players' community. It lies over the game and has scripts of its own; see "community" beside this folder.

local login = CS.ServerManager.Instance
local platform = CS.PlatformManager.Instance

local Texts = CS.Dictionary(CS.String, CS.String)

-- Opens it, and tells it who plays.
return function()
  local account = login.JsonLoginInfo
  local player = Texts()
  player:Add('openid', account.OpenId)
  player:Add('name', CS.RoleManager.Instance:GetRoleNickName())
  player:Add('gameToken', account.Token)
  player:Add('portrait', '')
  player:Add('channelID', tostring(account.ChannelId))
  platform:SetCommunityUserData(player)
  platform:ShowCommunity()
end
