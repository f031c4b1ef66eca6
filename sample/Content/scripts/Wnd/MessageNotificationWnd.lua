-- Good news that goes by itself. What it is about comes with an event of its own for each kind.

local Window = require 'Window'
local Text = require 'Text'

local MessageNotificationWnd = Window.Of 'Task'

local seconds <const> = 3.5

function MessageNotificationWnd:Init()
  self:Hear('GameMsg_ShowAchivement', function(id)
    local row = CS.DBManager.Getinstance():GetResachievement(id)
    self:Draw { icon = 'ui://Common/mark-star', title = Text(row.Name), note = Text 'task.achievedNew' }
    self:Every(seconds, function() self:Close() end, 1)
  end)
end

function MessageNotificationWnd:Shown()
  self.window.Touchable = false
  self.window:SetXY(self.window.X, 12)
end

return MessageNotificationWnd
