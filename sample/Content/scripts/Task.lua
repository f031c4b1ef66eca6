-- Code that waits, written in one piece:
--
--   Task.Start(function()
--     Task.Wait(1)
--     local event, data = Task.Until('ConnectMsg_Lobby_Success', 'ConnectMsg_Lobby_Fail')
--   end)

local Net = require 'Net'

local Task = {}

-- Tasks that wait, each with the time at which it continues.
local waiting, currentTime = {}, 0

-- Tasks that continue in this frame.
local due = {}

local function resume(task, ...)
  local succeeded, problem = coroutine.resume(task, ...)
  if not succeeded then CS.Log.Error(debug.traceback(task, tostring(problem))) end
end

function Task.Start(callback, ...)
  resume(coroutine.create(callback), ...)
end

-- Continues after some seconds of game time.
function Task.Wait(seconds)
  waiting[coroutine.running()] = currentTime + seconds
  coroutine.yield()
end

-- Continues with the first of these events or server messages. Returns its name and its data.
function Task.Until(...)
  local task, listeners = coroutine.running(), {}
  local game = CS.GameApp.Instance

  local function finish(name, data)
    for eventName, listener in pairs(listeners) do
      if eventName:find '^Server_' then Net.Ignore(eventName, listener)
      else game:RemoveEventListener(eventName, listener) end
    end
    resume(task, name, data)
  end

  for _, name in ipairs { ... } do
    if name:find '^Server_' then
      listeners[name] = function(message) finish(name, message) end
      Net.Listen(name, listeners[name])
    else
      listeners[name] = function(event) finish(name, event.Data) end
      game:AddEventListener(name, listeners[name])
    end
  end
  return coroutine.yield()
end

-- Called in each frame with the seconds since the start.
function Task.Update(seconds)
  currentTime = seconds
  for task, dueTime in pairs(waiting) do
    if dueTime <= currentTime then table.insert(due, task) end
  end
  -- Not in the loop above, because these tasks may start others that wait.
  for index, task in ipairs(due) do
    due[index], waiting[task] = nil, nil
    resume(task)
  end
end

return Task
