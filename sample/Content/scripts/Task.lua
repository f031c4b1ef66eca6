-- Lets code wait without callbacks:
--
--   Task.Start(function()
--     Task.Wait(1)
--     print 'One second later'
--   end)

local Task = {}

-- Tasks that wait, in the order in which they began to, and the times at which they continue.
local waiting, dueTimes, currentTime = {}, {}, 0

local function resume(task, ...)
  local succeeded, problem = coroutine.resume(task, ...)
  if not succeeded then CS.Log.Error(debug.traceback(task, tostring(problem))) end
end

function Task.Start(callback, ...)
  resume(coroutine.create(callback), ...)
end

-- Continues after some seconds of game time.
function Task.Wait(seconds)
  waiting[#waiting + 1] = coroutine.running()
  dueTimes[#waiting] = currentTime + seconds
  coroutine.yield()
end

-- Called in each frame with the seconds since the start.
function Task.Update(seconds)
  currentTime = seconds
  local index = 1
  for _ = 1, #waiting do -- not the tasks that begin to wait during the loop
    if dueTimes[index] <= currentTime then
      table.remove(dueTimes, index)
      resume(table.remove(waiting, index))
    else
      index = index + 1
    end
  end
end

return Task
