-- Returns a text in the player's language: Text 'login.title', or Text('chat.wait', 5), where 5 replaces #STR0# in the text. The
-- key can also be an id in the table of texts. Inserted values are never translated, because players may use the key of a text as
-- their name.

local language = CS.LanguageManager.Instance

local untranslated <const> = '[@dont_translate]'

local function markValues(...)
  if select('#', ...) == 0 then return end
  local value = ...
  return type(value) == 'string' and untranslated .. value or value, markValues(select(2, ...))
end

return function(key, ...)
  return language:GetText(key, markValues(...))
end
