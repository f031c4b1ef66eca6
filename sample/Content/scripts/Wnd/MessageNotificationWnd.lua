-- A small message about something new. The game opens the window, then sends the contents. See also News.lua.

local MessageNotificationWnd = require('Banner').Of 'Task'

local icons <const> = {
  GameMsg_ShowRich = 'ui://Common/mark-talk', GameMsg_ShowShop = 'coin', GameMsg_ShowAchivement = 'ui://Common/mark-star',
  GameMsg_ShowTalent = 'ui://Common/mark-sword', GameMsg_ShowHomeVisitor = 'ui://Common/mark-friends',
  GameMsg_ShowModuleUnLock = 'ui://Common/mark-done',
}

function MessageNotificationWnd:Init()
  for event, icon in pairs(icons) do
    self:OnEvent(event, function(news) self:Draw { icon = icon, title = news.title, note = news.note } end)
  end
end

return MessageNotificationWnd
