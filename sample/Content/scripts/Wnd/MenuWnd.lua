-- Language, quality and the way out.

local Window = require 'Window'
local LoginFlow = require 'LoginFlow'
local Text = require 'Text'

local MenuWnd = Window.Of 'MainWnd'
MenuWnd.modal = true

local languages = {
  { name = 'English', value = CS.GameLanguage.english },
  { name = 'Deutsch', value = CS.GameLanguage.german },
  { name = '中文', value = CS.GameLanguage.chinese_s },
}
local qualities = { 'menu.plain', 'menu.good', 'menu.best' }

-- Fills a box with texts; choose(place) is called with the player's choice, from 1.
local function offer(box, texts, chosen, choose)
  box.Items = texts
  box.SelectedIndex = chosen - 1
  box:On('onChanged'):Add(function() choose(box.SelectedIndex + 1) end)
end

function MenuWnd:Init()
  local manager, fairy = CS.LanguageManager.Instance, CS.FairyUtils.Instance
  local names, current = {}, 1
  for place, language in ipairs(languages) do
    names[place] = language.name
    if language.value == manager.CurLanguage then current = place end
  end
  offer(self:Child 'language', names, current, function(place) manager.CurLanguage = languages[place].value end)

  local levels = {}
  for place, key in ipairs(qualities) do levels[place] = Text(key) end
  offer(self:Child 'quality', levels, math.min(fairy.mQuality, 2) + 1, function(place)
    fairy:SetQuality(place - 1)
    CS.Preferences.Set('GameQualityLevel', place - 1)
  end)

  self:OnClick('stay', function() self:Close() end)
  self:OnClick('leave', function()
    self:Close()
    LoginFlow.LeaveRoom()
  end)
end

return MenuWnd
