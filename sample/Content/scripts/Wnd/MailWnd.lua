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
local maxAttachments <const> = 6

-- The server's messages for a sent letter, and for rejected ones.
local sent <const> = 85001
local rejectionIds <const> = { [85002] = true, [85003] = true, [85007] = true, [85009] = true, [85042] = true }

-- Hides the parts for a letter when there is none.
local hiddenParts <const> = { subject = false, from = false, page = false, take = false, answer = false, remove = false }

-- Unfinished letters by recipient, which is a character's id or a name. They are saved until the player sends or deletes them.
-- writer: the character whose letters these are; posted: the letter that was sent last
local drafts, writer, posted, previouslyPosted = {}, nil, nil, nil

local function saveDrafts()
  if writer then CS.Preferences.Set('letters ' .. writer, json.encode(drafts)) end
end

-- The character who has sent a letter and is waiting for the response.
local sendingCharacter

local function deleteDraft(finishedDraft)
  for to, draft in pairs(drafts) do
    if draft == finishedDraft then drafts[to] = nil end
  end
  saveDrafts()
end

-- Whether the player has changed the letter after sending it. Each change removes the letter's id, the field "called".
local function wasEdited() return posted ~= nil and posted.called == nil end

Net.Listen('Server_Toast_Ntf', function(notice)
  if notice.toast_id == sent or rejectionIds[notice.toast_id] then sendingCharacter = nil end
  if notice.toast_id == sent and not wasEdited() then deleteDraft(posted) end
  if rejectionIds[notice.toast_id] then
    posted = previouslyPosted ~= posted and previouslyPosted or nil -- the previous letter may still be on its way
  end
end)

-- After a lost connection, it isn't known whether the letter was sent, and the window may be closed.
CS.GameApp.Instance:AddEventListener('LevelMsg_LoadSceneComplete', function()
  if sendingCharacter == CS.ChatManager.GetInstance().CurrentUserID then Notices.Show(Text 'mail.again') end
  sendingCharacter = nil
end)

-- The lobby's codes for requests about letters.
local read <const>, remove <const>, take <const> = 3, 4, 5

local function requestLobby(action, ids) Net.SendLobby('Client_Send_Mail_Req', { code = action, mailid = ids }) end

-- Asks before something that can't be undone. Without a text, it acts immediately.
local function confirm(action, text, act)
  if not text then return act() end
  uiMgr:OpenWindow('QuestionWnd', true, { text = Text(text), yes = Text(action), act = act })
end

function MailWnd:Init()
  self:Child 'letters':SetVirtual() -- there may be hundreds
  self:OnChoose('letters', function(letter) self:ShowLetter(letter) end)
  self:OnClick('take', function() requestLobby(take, { self.letter.id }) end)
  self:OnClick('remove', function()
    local letter = self.letter
    local hasItems = #letter.things > 0
    if hasItems and not letter.answer then return Notices.Show(Text 'mail.full') end
    confirm('mail.remove', hasItems and 'mail.back' or letter.answer and 'mail.gone', function() requestLobby(remove, { letter.id }) end)
  end)
  self:OnClick('takeAll', function()
    local ids = {}
    for _, letter in ipairs(self.rows.letters) do table.insert(ids, letter.id) end
    requestLobby(take, ids)
  end)
  self:OnClick('write', function() self:Write('', '') end)
  self:OnClick('answer', function()
    local subject, start = self.letter.subject, Text('mail.re', '')
    local isAnswer = subject:sub(1, #start) == start -- a single prefix, however often the letter goes back and forth
    self:Write(self.letter.from, isAnswer and subject or Text('mail.re', subject), self.letter.sender)
  end)
  self:OnClick('tear', function()
    confirm('mail.tear', self.draft.words:find '%S' and 'mail.gone', function()
      deleteDraft(self.draft)
      self:Shown()
    end)
  end)
  for _, part in ipairs { 'to', 'about', 'words' } do
    self:Child(part).OnChanged:Add(function()
      if self.draft then self.draft[part], self.draft.called = self:Child(part).Text, nil end
    end)
  end
  self:OnClick('friends', function() self:Menu(self:Child 'friends', self:Recipients()) end)
  self:OnClick('send', function() self:Send() end)
  self:OnChoose('own', function(item)
    if #self.attachments >= maxAttachments then return end
    if item.amount == 1 then return self:Attach(item, 1) end
    uiMgr:OpenWindow('AmountWnd', true, {
      title = Text('goods.' .. item.name), yes = Text 'mail.attach', most = item.amount, amount = item.amount,
      act = function(count) self:Attach(item, count) end,
    })
  end)
  self:OnChoose('things', function(item, index)
    if not self.attachments then return end
    table.remove(self.attachments, index)
    self.draft.called = nil
    self:DrawAttachments()
  end)
  self:OnMessage('Server_Toast_Ntf', function(notice)
    if notice.toast_id == sent and self.draft == posted and not wasEdited() then self:Shown() end
  end)
  self:Every(2, saveDrafts)
  Items.OnChange(self, function()
    if self.attachments then self:DrawAttachments() end
  end)
  self:OnEvent('MailMsg_Refresh_Msg', function()
    if not self.attachments then self:Shown() end
  end)
end

MailWnd.Disposed = saveDrafts

-- Returns the name of a letter's sender. If the sender isn't a player, the game only has the key of a text.
local function senderOf(mail)
  local sender = manager:GetSender(mail.MailId)
  return mail.SenderId ~= 0 and sender or Text(sender)
end

local function attachmentsOf(mail)
  local attachments = {}
  if mail.IsAttachmentsGet then return attachments end
  for _, item in pairs(manager:GetItems(mail.MailId)) do
    local kind = tables:GetResitem_template(item.Itemid)
    if kind then table.insert(attachments, { icon = kind.Icon, count = item.Num > 1 and item.Num or nil }) end
  end
  return attachments
end

-- Opens a new or unfinished letter. An answer has the id of a character, because the name may belong to somebody else later.
function MailWnd:Write(to, about, role)
  local me = CS.ChatManager.GetInstance().CurrentUserID
  if writer ~= me then drafts, writer = json.decode(CS.Preferences.GetText('letters ' .. me, '{}')), me end
  self.attachments, self.draft, self.recipient = {}, nil, to
  local key = ('%s'):format(role or to)
  local draft = drafts[key] or { to = to, about = about, words = '', role = role }
  self:Show {
    draft = true, to = draft.to, about = draft.about, words = draft.words, letters = false, count = Text 'mail.own', takeAll = false,
    write = false,
  }
  self:Show(hiddenParts)
  self.draft, drafts[key] = draft, draft
  self:Child('friends').Visible = #self:Recipients() > 0
  self:DrawAttachments()
  self:FocusNext()
end

-- Lets the player type in the next empty field, or go on with the text.
function MailWnd:FocusNext()
  if not self:FocusEmpty { 'about', 'to', 'words' } then self:Child('words'):RequestFocus() end
end

-- Returns the friends who can get letters, as actions for a menu.
function MailWnd:Recipients()
  local actions = {}
  for _, friend in pairs(CS.FriendsManager.GetInstance().FriendsList) do
    if not friend.BNpc then
      table.insert(actions, { title = friend.Name, act = function()
        self:Show { to = friend.Name }
        self.recipient, self.draft.to, self.draft.role, self.draft.called = friend.Name, friend.Name, tonumber(friend.RoleID), nil
        self:FocusNext()
      end })
    end
  end
  return actions
end

-- sent: how many more pieces of the item
function MailWnd:Attach(item, sent)
  for index, attached in ipairs(self.attachments) do
    if attached.id == item.id then
      sent = sent + attached.sent
      table.remove(self.attachments, index)
      break
    end
  end
  item.sent = sent
  table.insert(self.attachments, item)
  self.draft.called = nil
  self:DrawAttachments()
end

-- The amount of an attached item may have changed, or the item may be gone.
function MailWnd:DrawAttachments()
  local available, stillAttached, own = {}, {}, {}
  for _, item in ipairs(Items.Own()) do
    if item.id then available[item.id] = item end
  end
  for _, item in ipairs(self.attachments) do
    local current = available[item.id]
    if current then
      current.sent = math.min(item.sent, current.amount)
      current.count = current.sent > 1 and current.sent or nil
      table.insert(stillAttached, current)
    end
  end
  self.attachments = stillAttached
  for _, item in ipairs(Items.Own()) do
    if item.id then
      item.amount = item.amount - (available[item.id].sent or 0)
      item.count = item.amount > 1 and item.amount or nil
      if item.amount > 0 then table.insert(own, item) end
    end
  end
  self:Fill('own', own)
  self:Fill('things', self.attachments)
end

-- Sends the letter to the game server, which has the attachments. The letter keeps its id until the player changes it, so the
-- server recognizes it if the player sends it again after a lost connection.
function MailWnd:Send()
  for _, part in ipairs { 'to', 'about' } do
    if not self:Child(part).Text:find '%S' then return Notices.Show(Text('mail.' .. part)) end
  end
  local to = self:Child 'to'.Text
  for _, friend in pairs(CS.FriendsManager.GetInstance().FriendsList) do
    if friend.BNpc and Text(friend.Name):lower() == to:match '^%s*(.-)%s*$':lower() then
      return Notices.Show(Text('mail.npc', Text(friend.Name)))
    end
  end
  local attachments, counts = {}, {}
  for index, item in ipairs(self.attachments) do attachments[index], counts[index] = item.id, item.sent end
  posted, previouslyPosted, sendingCharacter = self.draft, posted, writer
  posted.called = posted.called or ('%x'):format(math.random(0)) -- 0 returns any integer
  Net.Send('Client_Chat_Ntf', {
    content = json.encode {
      to = to, role = to == self.recipient and posted.role or nil, title = self:Child 'about'.Text, text = self:Child 'words'.Text,
      things = attachments[1] and attachments, counts = counts[1] and counts, called = posted.called,
    },
  })
end

-- recipient: the name and the character's id ("role") of a player to write to. Without it, the window shows the player's letters.
function MailWnd:Shown(recipient)
  if recipient then return self:Write(recipient.name, '', recipient.role) end
  self.attachments, self.draft = nil, nil
  self:Show { draft = false, own = false, takeAll = true }
  self:Fill('things', {})
  local letters, new = {}, 0
  for _, mail in pairs(manager:GetMails()) do
    local title, content = manager:GetTittleText(mail.MailId)
    local attachments = attachmentsOf(mail)
    local day = FormatTime(mail.ReceiveTime * 1000)
    if not mail.IsRead then new = new + 1 end
    table.insert(letters, {
      id = mail.MailId, subject = title, text = mail.SenderId ~= 0 and CS.RichText.Escape(content) or content,
      from = senderOf(mail), day = day, time = day,
      icon = attachments[1] and attachments[1].icon or '', state = mail.IsRead and 'read' or 'fresh', things = attachments,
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
  for index, letter in ipairs(mail.letters) do
    if self.letter and letter.id and letter.id == self.letter.id then chosen = index end
  end
  if mail.letters[1] then self:Choose('letters', chosen) else self:Show(hiddenParts) end
end

function MailWnd:ShowLetter(letter)
  self.letter = letter
  if letter.id and letter.state == 'fresh' then requestLobby(read, { letter.id }) end
  self:Show {
    letter = 'read', subject = letter.subject, from = letter.from .. ', ' .. letter.time,
    page = { text = letter.text }, things = letter.things, take = #letter.things > 0, remove = true, answer = letter.answer or false,
  }
end

return MailWnd
