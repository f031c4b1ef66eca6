-- Lets code wait without callbacks:
--
--   Task.Start(function()
--     Task.Wait(1)
--     print 'One second later'
--   end)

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

-- Called in each frame with the seconds since the start.
function Task.Update(seconds)
  currentTime = seconds
  for task, dueTime in pairs(waiting) do
    if dueTime <= currentTime then table.insert(due, task) end
  end
  -- Not in the loop above, because resumed tasks may add entries to "waiting".
  for index, task in ipairs(due) do
    due[index], waiting[task] = nil, nil
    resume(task)
  end
end

return Task
