-- Calls a function and logs its errors instead of passing them on: SafeCall('BagWnd', callback, ...). The log names the owner first.
-- Returns whether it succeeded, then the results or the error.

local function addTraceback(problem) return debug.traceback(tostring(problem), 2) end

local function logFailure(owner, succeeded, ...)
  if not succeeded then CS.Log.Error(owner .. ': ' .. ...) end
  return succeeded, ...
end

return function(owner, callback, ...)
  return logFailure(owner, xpcall(callback, addTraceback, ...))
end
