-- The player's letters and their attachments.

local Window = require 'Window'
local json = require 'rapidjson'
local Net = require 'Net'
local Notices = require 'Notices'
local Show = require 'Show'
local Text = require 'Text'
local Items = require 'Items'
local FormatTime = require 'FormatTime'

local manager = CS.MailManager.Instance
local tables = CS.DBManager.Getinstance()

local MailWnd = Window.Of 'Mail'
MailWnd.modal = true

-- The maximum number of attachments.
local most <const> = 6

-- The server's messages for a sent letter, and for rejected ones.
local sent <const> = 85001
local refused <const> = { [85002] = true, [85003] = true, [85004] = true, [85007] = true, [85009] = true }

-- Hides the parts for a letter when there is none.
local nothing <const> = { subject = false, from = false, page = false, take = false, answer = false, remove = false }

-- Unfinished letters by recipient, which is a character's id or a name. They are saved until the player sends or deletes them.
local drafts, writer, posted, before = {}, nil, nil, nil

local function keep()
  if writer then CS.Preferences.Set('letters ' .. writer, json.encode(drafts)) end
end

-- The character who has sent a letter and is waiting for the response.
local waiting

local function forget(done)
  for to, draft in pairs(drafts) do
    if draft == done then drafts[to] = nil end
  end
  keep()
end

-- Whether the player has changed the text after sending it.
local function goesOn() return posted ~= nil and posted.called == nil end

Net.Listen('Server_Toast_Ntf', function(notice)
  if notice.toast_id == sent or refused[notice.toast_id] then waiting = nil end
  if notice.toast_id == sent and not goesOn() then forget(posted) end
  if refused[notice.toast_id] then posted = before ~= posted and before or nil end -- the previous letter may still be sent
end)

-- After a lost connection, it isn't known whether the letter was sent, and the window may be closed.
CS.GameApp.Instance:AddEventListener('LevelMsg_LoadSceneComplete', function()
  if waiting == CS.ChatManager.GetInstance().CurrentUserID then Notices.Show(Text 'mail.again') end
  waiting = nil
end)

-- The lobby's codes for requests about letters.
local read <const>, remove <const>, take <const> = 3, 4, 5

local function ask(what, ids) Net.SendLobby('Client_Send_Mail_Req', { code = what, mailid = ids }) end

-- Asks before something that can't be undone. Without a text, it acts immediately.
local function askBefore(what, text, act)
  if not text then return act() end
  uiMgr:OpenWindow('QuestionWnd', true, { text = Text(text), yes = Text(what), act = act })
end

function MailWnd:Init()
  self:Child 'letters':SetVirtual() -- there may be hundreds
  self:OnChoose('letters', function(letter) self:Read(letter) end)
  local function chosen() return self.letter and self.letter.id end
  self:OnClick('take', function() ask(take, { self.letter.id }) end, chosen)
  self:OnClick('remove', function()
    local letter = self.letter
    local isFull = #letter.things > 0
    if isFull and not letter.answer then return Notices.Show(Text 'mail.full') end
    askBefore('mail.remove', isFull and 'mail.back' or letter.answer and 'mail.gone', function() ask(remove, { letter.id }) end)
  end, chosen)
  self:OnClick('takeAll', function()
    local ids = {}
    for _, letter in ipairs(self.rows.letters) do table.insert(ids, letter.id) end
    ask(take, ids)
  end)
  self:OnClick('write', function() self:Write('', '') end)
  self:OnClick('answer', function()
    local subject, start = self.letter.subject, Text('mail.re', '')
    local isAnswer = subject:sub(1, #start) == start -- a single prefix, however often the letter goes back and forth
    self:Write(self.letter.from, isAnswer and subject or Text('mail.re', subject), self.letter.sender)
  end)
  self:OnClick('tear', function()
    askBefore('mail.tear', self.draft.words:find '%S' and 'mail.gone', function()
      forget(self.draft)
      self:Shown()
    end)
  end)
  for _, part in ipairs { 'to', 'about', 'words' } do
    self:Child(part).OnChanged:Add(function()
      if self.draft then self.draft[part], self.draft.called = self:Child(part).Text, nil end
    end)
  end
  self:OnClick('send', function() self:Send() end)
  self:OnChoose('own', function(thing)
    if Window.IsMeant(self, thing.id) and #self.inside < most then
      table.insert(self.inside, thing)
      self.draft.called = nil
    end
    self:DrawThings()
  end)
  self:OnChoose('things', function(thing, place)
    if not self.inside then return end
    table.remove(self.inside, place)
    self.draft.called = nil
    self:DrawThings()
  end)
  self:OnMessage('Server_Toast_Ntf', function(notice)
    if notice.toast_id == sent and self.draft == posted and not goesOn() then self:Shown() end
  end)
  self:Every(2, keep)
  Items.Follow(self, function()
    if self.inside then self:DrawThings() end
  end)
  self:OnEvent('MailMsg_Refresh_Msg', function()
    if not self.inside then self:Shown() end
  end)
end

MailWnd.Gone = keep

-- Players have a name; for all others, there is a text.
local function senderOf(mail)
  local sender = manager:GetSender(mail.MailId)
  return mail.SenderId ~= 0 and sender or Text(sender)
end

local function thingsIn(mail)
  local things = {}
  if mail.IsAttachmentsGet then return things end
  for _, thing in pairs(manager:GetItems(mail.MailId)) do
    table.insert(things, { icon = tables:GetResitem_template(thing.Itemid).Icon, count = thing.Num > 1 and thing.Num or nil })
  end
  return things
end

-- Opens a new or unfinished letter. An answer has the id of a character, because the name may belong to somebody else later.
function MailWnd:Write(to, about, role)
  local me = CS.ChatManager.GetInstance().CurrentUserID
  if writer ~= me then drafts, writer = json.decode(CS.Preferences.GetText('letters ' .. me, '{}')), me end
  self.inside, self.draft, self.began = {}, nil, to
  local key = ('%s'):format(role or to)
  local draft = drafts[key] or { to = to, about = about, words = '', role = role }
  self:Show {
    draft = true, to = draft.to, about = draft.about, words = draft.words, letters = false, count = Text 'mail.own', takeAll = false,
    write = false,
  }
  self:Show(nothing)
  self.draft, drafts[key] = draft, draft
  self:DrawThings()
end

-- The amount of an attached item may have changed, or the item may be gone.
function MailWnd:DrawThings()
  local there, inside, own = {}, {}, {}
  for _, thing in ipairs(Items.Own()) do
    if thing.id then there[thing.id] = thing end
  end
  for _, thing in ipairs(self.inside) do
    table.insert(inside, there[thing.id])
    there[thing.id] = nil
  end
  self.inside = inside
  for _, thing in ipairs(Items.Own()) do
    if there[thing.id] then table.insert(own, thing) end
  end
  self:Fill('own', own)
  self:Fill('things', self.inside)
end

-- Sends the letter to the game server, which has the attachments. The letter keeps its id until the player changes it, so the
-- server recognizes it if the player sends it again after a lost connection.
function MailWnd:Send()
  for _, part in ipairs { 'to', 'about' } do
    if not self:Child(part).Text:find '%S' then return Notices.Show(Text('mail.' .. part)) end
  end
  local to = self:Child 'to'.Text
  for _, friend in pairs(CS.FriendsManager.GetInstance().FriendsList) do
    if friend.BNpc and Text(friend.Name):lower() == to:match '^%s*(.-)%s*$':lower() then return Notices.Show(Text('mail.npc', Text(friend.Name))) end
  end
  local things = {}
  for place, thing in ipairs(self.inside) do things[place] = thing.id end
  posted, before, waiting = self.draft, posted, writer
  posted.called = posted.called or ('%x'):format(math.random(0))
  Net.Send('Client_Chat_Ntf', {
    content = json.encode {
      to = to, role = to == self.began and posted.role or nil, title = self:Child 'about'.Text, text = self:Child 'words'.Text, things = things[1] and things,
      called = posted.called,
    },
  })
end

function MailWnd:Shown()
  self.inside, self.draft = nil, nil
  self:Show { draft = false, own = false, takeAll = true }
  self:Fill('things', {})
  local letters, new = {}, 0
  for _, mail in pairs(manager:GetMails()) do
    local title, content = manager:GetTittleText(mail.MailId)
    local things = thingsIn(mail)
    local day = FormatTime(mail.ReceiveTime * 1000)
    if not mail.IsRead then new = new + 1 end
    table.insert(letters, {
      id = mail.MailId, subject = title, text = mail.SenderId ~= 0 and CS.RichText.Escape(content) or content, from = senderOf(mail), day = day, time = day,
      icon = things[1] and things[1].icon or '', state = mail.IsRead and 'read' or 'fresh', things = things,
      answer = mail.SenderId ~= 0, sender = mail.SenderId,
    })
  end
  self:Draw { count = Text('mail.count', #letters, new), letters = letters, writes = true }
end

-- mail: the number of letters as a text, the letters, and whether the player can write
function MailWnd:Draw(mail)
  self:Show { count = mail.count, letter = 'none', write = mail.writes or false }
  self:Fill('letters', mail.letters, function(row, letter)
    Show.Values(row, {
      title = letter.subject, from = letter.from, time = letter.day, icon = letter.icon, state = letter.state,
    })
  end)
  local chosen = 1
  for place, letter in ipairs(mail.letters) do
    if self.letter and letter.id and letter.id == self.letter.id then chosen = place end
  end
  if mail.letters[1] then self:Choose('letters', chosen) else self:Show(nothing) end
end

function MailWnd:Read(letter)
  self.letter = letter
  if letter.id and letter.state == 'fresh' then ask(read, { letter.id }) end
  self:Show {
    letter = 'read', subject = letter.subject, from = letter.from .. ', ' .. letter.time,
    page = { text = letter.text }, things = letter.things, take = #letter.things > 0, remove = true, answer = letter.answer or false,
  }
end

return MailWnd
