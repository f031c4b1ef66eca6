-- Formats a time for the player's time zone and language: 18:02, Yesterday 18:02, 12/24 18:02 or, in another year, 2025/12/24.
-- The time is given in milliseconds since 1970.

local Text = require 'Text'

local function yearOf(time) return CS.ChatManager.ConvertLongToDateTime(time).Year end

return function(time)
  local text = CS.ChatManager.DescribeTime(time):gsub('^Yesterday', Text 'chat.yesterday' .. ' ')
  local year = yearOf(time)
  return year == yearOf(CS.UtilFunc.ServerNow() * 1000) and text or (text:gsub('^(%d+/%d+) .*', year .. '/%1'))
end
