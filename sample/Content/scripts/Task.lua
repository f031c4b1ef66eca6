-- Work that has to wait, written as if it hadn't to:
--
--   Task.Start(function()
--     Task.Wait(1)
--     local event, data = Task.Until('ConnectMsg_Lobby_Success', 'ConnectMsg_Lobby_Fail')
--   end)

local Net = require 'Net'

local Task = {}

-- Tasks that wait for a time, each with the second in which it goes on.
local sleeping, now = {}, 0

-- Those whose time has come, until it is their turn.
local woken = {}

local function continue(task, ...)
  local done, mistake = coroutine.resume(task, ...)
  if not done then CS.Log.Error(debug.traceback(task, tostring(mistake))) end
end

function Task.Start(steps, ...)
  continue(coroutine.create(steps), ...)
end

-- Goes on after some seconds of game time.
function Task.Wait(seconds)
  sleeping[coroutine.running()] = now + seconds
  coroutine.yield()
end

-- Goes on with the first of these events: those of the game by their names, messages of the servers by theirs.
-- Gives that name, and what came with it.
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
      Net.Hear(name, listeners[name])
    else
      listeners[name] = function(event) goOn(name, event.Data) end
      game:AddEventListener(name, listeners[name])
    end
  end
  return coroutine.yield()
end

-- Called each frame with the seconds since the start.
function Task.Update(seconds)
  now = seconds
  for task, due in pairs(sleeping) do
    if due <= now then table.insert(woken, task) end
  end
  -- Only now, as they may start others that sleep.
  for place, task in ipairs(woken) do
    woken[place], sleeping[task] = nil, nil
    continue(task)
  end
end

return Task
