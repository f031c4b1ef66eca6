-- Who comes back on another day finds something to take. The server says so before there is a window.

local Net = require 'Net'

local waits = false

Net.Hear('Server_Activity_SignIn_Info', function(info) waits = info.open_window end)

return function(wnd)
  wnd:Every(3, function()
    if waits then CS.EventManager.Instance:DispatchQueueEvent 'EventNodeOpenActivityWnd' end
    waits = false
  end, 1)
end
