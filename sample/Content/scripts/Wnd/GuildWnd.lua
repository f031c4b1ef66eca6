-- The player's guild, or a list of guilds to join.

local Window = require 'Window'
local Guild = require 'Guild'
local Net = require 'Net'
local Notices = require 'Notices'
local Show = require 'Show'
local Text = require 'Text'

local GuildWnd = Window.Of 'Group'
GuildWnd.modal = true

-- Seconds until the list is requested again while there are no guilds.
local listInterval <const> = 5

function GuildWnd:Init()
  local list = self:Child 'people'
  list:SetVirtual() -- there may be hundreds
  self:OnPage('page', 'people', function(page) self:ShowPage(page) end)
  self:OnChoose('people', function(row, index)
    local actions = (row.id or row.guild) and Guild.Actions(row) or {}
    if #actions > 0 then self:Menu(list:GetChildAt(list:ItemIndexToChildIndex(index - 1)), actions) end
  end)
  for _, part in ipairs { 'about', 'notice' } do
    self:Child(part):On('onFocusOut'):Add(function() self:SaveTexts() end)
  end
  self:OnClick('open', function() Guild.Request('open', { autoapproval = self:Child 'open'.Selected }) end)
  self:OnEachClick('crest', function() self:NextCrest() end)
  -- Founds a guild with the entered name.
  self:OnClick('found', function()
    Guild.Request('create', { guildname = self:Child 'called.title'.Text, icon = { image = self.guild.crest } })
  end)
  -- Enter searches for the guild with this name and moves it to the top of the list, or adds it there.
  self:Child 'called.title'.OnSubmit:Add(function()
    if self:Child 'called.title'.Text ~= '' then Guild.Search(self:Child 'called.title'.Text) end
  end)
  self:OnMessage('Server_Search_Guild_Rsp', function(response)
    if not response.issearch then return Notices.Show(Text 'guild.unknown') end
    local others = self.guild.others
    for index, other in ipairs(others) do
      if other.guild == response.guildinfo.guildid then
        table.remove(others, index)
        break
      end
    end
    table.insert(others, 1, Guild.SearchResult())
    self:ShowPage(self.view:GetController 'page'.SelectedPage)
  end)
  self:OnClick('grow', Guild.LevelUp)
  self:OnClick('leave', function()
    uiMgr:OpenWindow('QuestionWnd', true, {
      text = Text('guild.leaving', self.guild.name), yes = Text 'guild.leave', act = function() Guild.Request 'leave' end,
    })
  end)
  local function openFriends()
    self:Close()
    return uiMgr:OpenWindow('FriendsWnd', true)
  end
  self:OnClick('invite', function()
    openFriends()
    Notices.Show(Text 'guild.whom')
  end)
  self:OnClick('talk', function()
    openFriends().chat.Open(CS.ChatManager.GetInstance():GetBaseChatMsgFromType(CS.ChatChannelType.Union))
  end)
  local function draw() self:Shown() end
  self:OnEvent('LevelMsg_OnChangeGuildInfo', function() self:After(0, draw) end) -- once for the details of all members
  self:OnMessage('Server_Ban_Social', function() self:Shown() end)
  self:OnMessage('Server_Guild_Rsp', function(response)
    self.hasList = self.hasList or Guild.IsResponseTo(response, 'list')
    self:Shown()
  end)
  self:Every(listInterval, function()
    if not Guild.IsIn() and #self.guild.others == 0 then Guild.Request 'list' end
  end)
end

-- Texts that leaders can edit, with their names in requests. They are saved when the field loses the focus or the window closes.
local texts <const> = { about = 'slogan', notice = 'notice' }

-- unsavedTexts: texts that the lobby hasn't accepted. They stay in their fields so that the player can change them.
-- pendingTexts: the fields whose last request has no response yet.
local unsavedTexts, pendingTexts = {}, {}

local function saveText(part)
  pendingTexts[part] = true
  Guild.Request(part, { [texts[part]] = unsavedTexts[part] })
end

Net.Listen('Server_Guild_Rsp', function(response)
  for part in pairs(texts) do
    if Guild.IsResponseTo(response, part) then
      pendingTexts[part] = nil
      if Guild.IsAccepted(response) then unsavedTexts[part] = nil end
    end
  end
end)

-- The lobby may not have received these texts before the connection was lost.
CS.GameApp.Instance:AddEventListener('GameServerReconnectSuccessMsg', function()
  for part in pairs(pendingTexts) do saveText(part) end
end)

Net.Listen('Server_EnterGame_res', function() unsavedTexts, pendingTexts = {}, {} end)

function GuildWnd:SaveTexts()
  for part in pairs(texts) do
    local text = self:Child(part).Text
    if Guild.CanManage() and text ~= self.savedTexts[part] then
      unsavedTexts[part] = text
      saveText(part)
    end
    self.savedTexts[part] = text
  end
end

function GuildWnd:Close()
  self:SaveTexts()
  Window.Close(self)
end

-- Changes the guild's crest to the next one in the list.
function GuildWnd:NextCrest()
  if Guild.IsIn() and not Guild.CanManage() then return end
  local images, chosen = {}, 0
  for _, image in pairs(CS.GuildIconClass.GuildIconNameList[0]) do
    table.insert(images, image)
    if image == self.guild.crest then chosen = #images end
  end
  self.guild.crest = images[chosen % #images + 1]
  self:Show { crest = 'ui://Common/' .. self.guild.crest }
  if Guild.IsIn() then Guild.Request('crest', { icon = { image = self.guild.crest } }) end
end

-- Keeps a text that the player is editing. A field that only has the focus shows the changes of other leaders. If it kept the old
-- text, that would be saved when the field loses the focus, and undo their changes.
function GuildWnd:Shown()
  if not self.guild or self.guild.me == 'member' and not Guild.IsIn() then Guild.Request 'list' end -- the player may have left a guild
  local drawn = Guild.Describe(self.hasList)
  if Guild.CanManage() then drawn.about, drawn.notice = unsavedTexts.about or drawn.about, unsavedTexts.notice or drawn.notice end
  if not Guild.IsIn() and self.guild and self.guild.me == 'stranger' then drawn.crest = self.guild.crest end -- chosen for a new guild
  local before = self.savedTexts or {}
  self.savedTexts = { about = drawn.about, notice = drawn.notice }
  for part in pairs(texts) do
    local field = self:Child(part)
    if field.HasFocus and field.Text ~= before[part] then drawn[part] = field.Text end
  end
  self:Draw(drawn)
end

-- guild: its texts, and the rows for each page: "people" (members, with the player at the index "own"), "wishes" (players who have
-- applied) and "others" (other guilds)
function GuildWnd:Draw(guild)
  self.guild = guild
  self:Show {
    me = guild.me, crest = 'ui://Common/' .. guild.crest, name = guild.name, level = guild.level, honour = guild.honour,
    about = guild.about, notice = guild.notice, noticeTitle = guild.leads or guild.notice ~= '', grow = guild.grows or false,
    news = #guild.wishes > 0 and { title = #guild.wishes }, cost = guild.cost or '', barred = guild.barred or false,
    paper = guild.leads, -- paper behind a text shows that the player can edit it
  }
  self:Child('open').Selected = guild.open
  self:Child('open').Enabled = guild.leads
  for part in pairs(texts) do self:Child(part).Touchable = guild.leads end
  local page = self.view:GetController 'page'
  if self.me ~= guild.me then page.SelectedPage = guild.me == 'stranger' and 'others' or 'people' end
  self.me = guild.me
  self:ShowPage(page.SelectedPage)
end

function GuildWnd:ShowPage(page)
  self:Fill('people', self.guild[page], function(row, person)
    Show.Values(row, {
      title = person.title, icon = person.icon, rank = person.rank, level = person.level, seen = person.seen, state = person.state,
    })
  end)
  self:Child('people').SelectedIndex = (page == 'people' and self.guild.own or 0) - 1
end

return GuildWnd
