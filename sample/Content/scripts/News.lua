-- Good news, in windows that close by themselves. News { title = ..., note = ... } shows a large one. With a kind of
-- MessageNotificationWnd, as in News({ ... }, 'visitor'), it is a small one. They appear one after the other, and not while the
-- player uses another window. See Banner.lua.

local Net = require 'Net'
local Task = require 'Task'

local waiting, tells = {}, false

Net.Listen('Server_EnterGame_res', function() waiting = {} end)

-- The texts are in the previous language.
CS.GameApp.Instance:AddEventListener('Game_Language_Changed', function() waiting = {} end)

local function isBusy()
  local main = uiMgr.open.MainWnd
  return not main or not main.window.Visible or uiMgr:Uppermost() or uiMgr:IsShowing 'TaskTipsWnd' or uiMgr:IsShowing 'MessageNotificationWnd'
end

local function tell()
  while waiting[1] do
    if not isBusy() then
      local news = table.remove(waiting, 1)
      if news.kind then
        CS.EventManager.Instance:DispatchQueueEvent('EventNodeNotificationWnd', news.kind, news.values)
      else
        uiMgr:OpenWindow('TaskTipsWnd', true, news.values)
      end
    end
    Task.Wait(0.2)
  end
  tells = false
end

return function(values, kind)
  table.insert(waiting, { values = values, kind = kind })
  if tells then return end
  tells = true
  Task.Start(tell)
end
