-- A reward for players who come back on another day. The server reports it before the main window exists.

local Net = require 'Net'

local waits = false

Net.Listen('Server_Activity_SignIn_Info', function(info) waits = info.open_window end)

return function(wnd)
  wnd:Every(3, function()
    if waits then CS.EventManager.Instance:DispatchQueueEvent 'EventNodeOpenActivityWnd' end
    waits = false
  end, 1)
end
