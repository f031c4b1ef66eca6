-- The daily gift. The server reports it whenever the player enters a room, before the main window exists.

local Guide = require 'Guide'
local Net = require 'Net'

local hasGift = false

Net.Listen('Server_Activity_SignIn_Info', function(info) hasGift = info.open_window end)

-- The player may have chosen another character.
Net.Listen('Server_EnterGame_res', function() hasGift = false end)

-- The window needs a click, so it doesn't interrupt a fight or a fallen player, and covers no text about a place.
local function canOpen()
  local me = CS.GameApp.Instance.UnitManager.Self
  return me and not (me:InFightState() or uiMgr:IsShowing 'FallenWnd' or uiMgr:IsShowing 'GuideWnd' or Guide.PlayerIsBusy())
end

return function(wnd)
  wnd:Every(3, function()
    if not hasGift or not canOpen() then return end
    hasGift = false
    CS.EventManager.Instance:DispatchQueueEvent 'EventNodeOpenActivityWnd'
  end)
end
