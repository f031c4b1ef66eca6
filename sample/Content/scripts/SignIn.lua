-- The daily gift. The server reports it whenever the player enters a room, until the player has taken it.

local Guide = require 'Guide'
local Net = require 'Net'

local signIn = CS.SignInManager.Instance

-- The player may have taken the gift meanwhile. If it is still due, the server reports it after this message.
Net.Listen('Server_Enter_Room_Rsp', function() signIn.m_bOpenWindows = false end)

-- The window needs a click, so it doesn't interrupt a fight or a fallen player, and covers no text about a place.
local function canOpen()
  local me = CS.GameApp.Instance.UnitManager.Self
  return me and not (me:InFightState() or uiMgr:IsShowing 'FallenWnd' or uiMgr:IsShowing 'GuideWnd' or Guide.PlayerIsBusy())
end

return function(wnd)
  local isOffered = false -- in a dungeon, the main window stays open from room to room
  wnd:Every(3, function()
    if isOffered or not signIn.m_bOpenWindows or not canOpen() then return end
    isOffered = true
    CS.EventManager.Instance:DispatchQueueEvent 'EventNodeOpenActivityWnd'
  end)
end
