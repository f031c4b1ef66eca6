-- When something was, by the player's clock and in his language: When(milliseconds since 1970) is 18:02 or Yesterday 18:02.

local Text = require 'Text'

return function(time)
  local described = CS.ChatManager.DescribeTime(time):gsub('^Yesterday', Text 'chat.yesterday' .. ' ')
  return described
end
