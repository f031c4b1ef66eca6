-- Opens a window with example data, without servers:
--
--   dotnet run --project sample/Play -- scene window BagWnd
--
-- To see a component that has no script, write its package before the name: Common/ComboBox.
--
-- The data is in English, in a file beside the window's script, such as Wnd/BagWndExample.lua. ExampleTexts.lua translates it, so
-- that developers notice translations that don't fit.

local texts, Text = require 'ExampleTexts', require 'Text'

local manager = CS.LanguageManager.Instance

local columns <const> = { [CS.GameLanguage.german] = 1, [CS.GameLanguage.chinese_s] = 2 }

local function translate(value, column)
  if type(value) == 'table' then
    local translated = {}
    for key, part in pairs(value) do translated[key] = translate(part, column) end
    return translated
  end
  if type(value) ~= 'string' then return value end
  local text = texts[value] -- a table of translations, or the key of one of the game's texts
  return type(text) == 'table' and text[column] or Text(text or value)
end

local function showComponent(package, name)
  CS.FairyUtils.Instance:AddPackage(package, package)
  local window = CS.LuaWindow()
  window.ContentPane = CS.UIPackage.CreateObject(package, name) or error('There is no component ' .. name)
  window:Show()
  window:ResolutionFit()
end

return function(name)
  require('LoginFlow').onStage = nil -- otherwise, the login would open its windows
  for other in pairs(uiMgr.open) do uiMgr:CloseWindow(other, true, false) end

  local package, component = name:match '(.+)/(.+)'
  if package then return showComponent(package, component) end

  local wnd = uiMgr:OpenWindow(name, false)
  local isFound, example = pcall(require, 'Wnd.' .. name .. 'Example')
  if isFound then
    CS.LuaTimers.inst:RemoveAll(wnd.window) -- otherwise, the window would soon replace the example data
    local column = columns[manager.CurLanguage]
    wnd:Draw(column and translate(example, column) or example)
  elseif not example:find 'not found' then
    error(example)
  end
end
