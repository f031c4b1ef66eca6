-- Calls a function so that nothing else ends with it: Guard('BagWnd', work, ...). What fails is written down with whose it was
-- first. Gives back whether it went well, and then the results or why not.

local function explain(mistake) return debug.traceback(tostring(mistake), 2) end

local function judge(whose, done, ...)
  if not done then CS.Log.Error(whose .. ': ' .. ...) end
  return done, ...
end

return function(whose, work, ...)
  return judge(whose, xpcall(work, explain, ...))
end
