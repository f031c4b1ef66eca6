-- Calls a function and logs its errors instead of passing them on: SafeCall('BagWnd', work, ...). The log names the owner first.
-- Returns whether it succeeded, then the results or the error.

local function explain(mistake) return debug.traceback(tostring(mistake), 2) end

local function judge(whose, done, ...)
  if not done then CS.Log.Error(whose .. ': ' .. ...) end
  return done, ...
end

return function(whose, work, ...)
  return judge(whose, xpcall(work, explain, ...))
end
