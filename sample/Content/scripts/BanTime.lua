-- Returns how many seconds a ban still lasts: 0 if there is none, math.huge if it is permanent.
-- banEnd: as in GuildManager. Some servers send milliseconds instead of seconds.

local latestSeconds <const> = 100000000000 -- in the year 5138

return function(isBanned, banEnd)
  if not isBanned then return 0 end
  if banEnd < 0 then return math.huge end
  if banEnd > latestSeconds then banEnd = banEnd // 1000 end
  return math.max(0, banEnd - CS.UtilFunc.ServerNow())
end
