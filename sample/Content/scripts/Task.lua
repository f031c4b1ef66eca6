-- Code that waits, written in one piece:
--
--   Task.Start(function()
--     Task.Wait(1)
--     local event, data = Task.Until('ConnectMsg_Lobby_Success', 'ConnectMsg_Lobby_Fail')
--   end)

local Net = require 'Net'

local Task = {}

-- Tasks that wait, each with the time at which it continues.
local sleeping, now = {}, 0

-- Tasks that continue in this frame.
local woken = {}

local function continue(task, ...)
  local done, mistake = coroutine.resume(task, ...)
  if not done then CS.Log.Error(debug.traceback(task, tostring(mistake))) end
end

function Task.Start(steps, ...)
  continue(coroutine.create(steps), ...)
end

-- Continues after some seconds of game time.
function Task.Wait(seconds)
  sleeping[coroutine.running()] = now + seconds
  coroutine.yield()
end

-- Continues with the first of these events or server messages. Returns its name and its data.
function Task.Until(...)
  local task, listeners = coroutine.running(), {}
  local game = CS.GameApp.Instance

  local function goOn(name, data)
    for known, listener in pairs(listeners) do
      if known:find '^Server_' then Net.Ignore(known, listener)
      else game:RemoveEventListener(known, listener) end
    end
    continue(task, name, data)
  end

  for _, name in ipairs { ... } do
    if name:find '^Server_' then
      listeners[name] = function(message) goOn(name, message) end
      Net.Listen(name, listeners[name])
    else
      listeners[name] = function(event) goOn(name, event.Data) end
      game:AddEventListener(name, listeners[name])
    end
  end
  return coroutine.yield()
end

-- Called in each frame with the seconds since the start.
function Task.Update(seconds)
  now = seconds
  for task, due in pairs(sleeping) do
    if due <= now then table.insert(woken, task) end
  end
  -- Not in the loop above, because these tasks may start others that wait.
  for place, task in ipairs(woken) do
    woken[place], sleeping[task] = nil, nil
    continue(task)
  end
end

return Task
