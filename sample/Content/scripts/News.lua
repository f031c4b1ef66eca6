-- Good news have a small window that goes by itself: News('TaskTipsWnd', values) shows them in it. They take turns, and wait while
-- the player does something in another window. See Brief.lua.

local Net = require 'Net'
local Task = require 'Task'

local waiting, tells = {}, false

-- They are none for another role.
Net.Hear('Server_EnterGame_res', function() waiting = {} end)

local function isBusy()
  local main = uiMgr.open.MainWnd
  return not main or not main.window.Visible or uiMgr:Uppermost()
end

local function tell()
  while waiting[1] do
    if isBusy() then
      Task.Wait(0.2)
    else
      local news = table.remove(waiting, 1)
      uiMgr:OpenWindow(news.window, true, news.values)
      repeat Task.Wait(0.1) until not uiMgr:IsShowing(news.window)
    end
  end
  tells = false
end

return function(window, values)
  table.insert(waiting, { window = window, values = values })
  if tells then return end
  tells = true
  Task.Start(tell)
end
