-- A text in the player's language: Text 'login.title', or Text('bag.count', 5) for one in which #STR0# stands for a value.
-- A number is an id of the text table.

local language = CS.LanguageManager.Instance

return function(key, ...)
  return language:GetText(key, ...)
end
