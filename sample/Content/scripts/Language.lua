-- The languages that players can choose, under their own names ("Deutsch", not "German"), so that players always find theirs.

local manager = CS.LanguageManager.Instance

local Language = {}

local languages <const> = {
  { name = 'English', value = CS.GameLanguage.english },
  { name = 'Deutsch', value = CS.GameLanguage.german },
  { name = '中文', value = CS.GameLanguage.chinese_s },
}

-- Returns the name of the current language. Nil if players can't choose it.
function Language.Name()
  for _, language in ipairs(languages) do
    if language.value == manager.CurLanguage then return language.name end
  end
end

-- Fills a combo box with the languages. choose(language): called when the player chooses one. By default, the game uses and saves it.
function Language.FillComboBox(box, choose)
  local names, current = {}, 1
  for index, language in ipairs(languages) do
    names[index] = language.name
    if language.value == manager.CurLanguage then current = index end
  end
  box.Items = names
  box.SelectedIndex = current - 1
  choose = choose or function(language) manager.CurLanguage = language end
  box:On('onChanged'):Add(function() choose(languages[box.SelectedIndex + 1].value) end)
end

return Language
