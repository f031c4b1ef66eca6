-- Good news, in windows that close by themselves. News { title = ..., note = ... } shows a large window, News({ ... }, 'visitor') a small
-- one: 'visitor' is a kind of MessageNotificationWnd. The windows appear one after the other, and not while the player uses another
-- window or reads an explanation. See Banner.lua.

local Guide = require 'Guide'
local Net = require 'Net'
local Task = require 'Task'

local queue, isRunning = {}, false

Net.Listen('Server_EnterGame_res', function() queue = {} end)

-- The waiting news is still in the previous language.
CS.GameApp.Instance:AddEventListener('Game_Language_Changed', function() queue = {} end)

local function showQueue()
  while queue[1] do
    if not Guide.PlayerIsBusy() then
      local entry = table.remove(queue, 1)
      if entry.kind then
        CS.EventManager.Instance:DispatchQueueEvent('EventNodeNotificationWnd', entry.kind, entry.values)
      else
        uiMgr:OpenWindow('TaskTipsWnd', true, entry.values)
      end
    end
    Task.Wait(0.2)
  end
  isRunning = false
end

return function(values, kind)
  -- A quest may end while the news about its start still waits.
  for index = #queue, 1, -1 do
    if not kind and queue[index].values.title == values.title then table.remove(queue, index) end
  end
  table.insert(queue, { values = values, kind = kind })
  if isRunning then return end
  isRunning = true
  Task.Start(showQueue)
end
