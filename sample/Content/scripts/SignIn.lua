-- A reward for players who come back on another day. The server reports it before the main window exists.

local Net = require 'Net'

local hasReward = false

Net.Listen('Server_Activity_SignIn_Info', function(info) hasReward = info.open_window end)

return function(wnd)
  wnd:After(3, function()
    if hasReward then CS.EventManager.Instance:DispatchQueueEvent 'EventNodeOpenActivityWnd' end
    hasReward = false
  end)
end
