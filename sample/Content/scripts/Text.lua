-- A text in the player's language: Text 'login.title', or Text('chat.wait', 5) for one in which #STR0# stands for a value.
-- A number is an id of the text table. Values are no keys: players may call themselves, or a letter, like one.

local language = CS.LanguageManager.Instance

local asItIs <const> = '[@dont_translate]'

local function values(...)
  if select('#', ...) == 0 then return end
  local value = ...
  return type(value) == 'string' and asItIs .. value or value, values(select(2, ...))
end

return function(key, ...)
  return language:GetText(key, values(...))
end
