-- Good news have a small window that goes by itself: News('TaskTipsWnd', values) shows them in it. They take turns, and wait while
-- the player does something in another window.

local Net = require 'Net'
local Task = require 'Task'

local seconds <const>, top <const> = 3, 134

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
      local wnd = uiMgr:OpenWindow(news.window, true, news.values)
      wnd.window.Touchable = false
      wnd.window:SetXY(wnd.window.X, top)
      Task.Wait(seconds)
      uiMgr:CloseWindow(news.window, true, true)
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
