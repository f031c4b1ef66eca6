-- A notice that the player has to read, with an optional picture. Closing it counts as reading it.

local Window = require 'Window'

local NoticeWnd = Window.Of 'Common'
NoticeWnd.modal, NoticeWnd.interrupts = true, true

function NoticeWnd:Init()
  self:OnClick('read', function()
    local nextNotice = self:MarkAsRead()
    if nextNotice then self:Draw(nextNotice) else self:Close() end
  end)
end

function NoticeWnd:Disposed() self:MarkAsRead() end

function NoticeWnd:MarkAsRead()
  local onRead = self.onRead
  self.onRead = nil
  return onRead and onRead()
end

-- notice: its title, its content, the URL of its picture or false, and "onRead", a function that may return the next notice
function NoticeWnd:Draw(notice)
  self.onRead = notice.onRead
  self:Child('frame').Text = notice.title
  self.view:GetController('kind').SelectedPage = notice.picture and 'picture' or 'plain'
  if notice.picture then self:Child('picture').Url = notice.picture end
  self:Show { content = notice.content }
end

return NoticeWnd
