-- Letters, and what lies in them.

local Window = require 'Window'
local Net = require 'Net'
local Show = require 'Show'
local Text = require 'Text'

local manager = CS.MailManager.Instance
local tables = CS.DBManager.Getinstance()

local MailWnd = Window.Of 'Mail'
MailWnd.modal = true

-- What the lobby can be asked to do with letters.
local read <const>, remove <const>, take <const> = 3, 4, 5

local function ask(what, ids) Net.SendLobby('Client_Send_Mail_Req', { code = what, mailid = ids }) end

function MailWnd:Init()
  self:OnChoose('letters', function(letter) self:Read(letter) end)
  self:OnClick('take', function() ask(take, { self.letter.id }) end)
  self:OnClick('remove', function() ask(remove, { self.letter.id }) end)
  self:OnClick('takeAll', function()
    local ids = {}
    for _, letter in ipairs(self.rows.letters) do table.insert(ids, letter.id) end
    ask(take, ids)
  end)
  self:Hear('MailMsg_Refresh_Msg', function() self:Shown() end)
end

local function thingsIn(mail)
  local things = {}
  if mail.IsAttachmentsGet then return things end
  for _, thing in pairs(manager:GetItems(mail.MailId)) do
    table.insert(things, { icon = tables:GetResitem_template(thing.Itemid).Icon, count = thing.Num })
  end
  return things
end

function MailWnd:Shown()
  local letters, new = {}, 0
  for _, mail in pairs(manager:GetMails()) do
    local title, content = manager:GetTittleText(mail.MailId)
    local things = thingsIn(mail)
    local day = CS.ChatManager.DescribeTime(mail.ReceiveTime * 1000)
    if not mail.IsRead then new = new + 1 end
    table.insert(letters, {
      id = mail.MailId, subject = title, text = content, from = Text(manager:GetSender(mail.MailId)), day = day, time = day,
      icon = things[1] and things[1].icon or '', state = mail.IsRead and 'read' or 'fresh', things = things,
    })
  end
  self:Draw { count = Text('mail.count', #letters, new), letters = letters }
end

-- mail: how many there are in words, the letters, and whether the player can write some himself
function MailWnd:Draw(mail)
  self:Show { count = mail.count, letter = 'none', write = mail.writes or false, answer = mail.writes or false }
  self:Fill('letters', mail.letters, function(row, letter)
    Show.Values(row, {
      title = letter.subject, from = letter.from, time = letter.day, icon = letter.icon, state = letter.state,
    })
  end)
  local chosen = 1
  for place, letter in ipairs(mail.letters) do
    if self.letter and letter.id and letter.id == self.letter.id then chosen = place end
  end
  if mail.letters[1] then self:Choose('letters', chosen) end
end

function MailWnd:Read(letter)
  self.letter = letter
  if letter.id and letter.state == 'fresh' then ask(read, { letter.id }) end
  self:Show {
    letter = 'read', subject = letter.subject, from = letter.from .. ', ' .. letter.time,
    page = { text = letter.text }, things = letter.things, take = #letter.things > 0,
  }
end

return MailWnd
