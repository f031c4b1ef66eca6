-- Those who belong together.

local Window = require 'Window'
local Chat = require 'Chat'
local Guild = require 'Guild'
local Net = require 'Net'
local Notices = require 'Notices'
local Show = require 'Show'
local Text = require 'Text'

local GuildWnd = Window.Of 'Group'
GuildWnd.modal = true

function GuildWnd:Init()
  local list = self:Child 'people'
  list:SetVirtual() -- there may be hundreds
  self:OnPage('page', function(page) self:List(page) end)
  self:OnChoose('people', function(row, place)
    local actions = (row.id or row.guild) and Guild.Actions(row) or {}
    if #actions > 0 then self:Menu(list:GetChildAt(list:ItemIndexToChildIndex(place - 1)), actions) end
  end)
  for _, part in ipairs { 'about', 'notice' } do
    self:Child(part):On('onFocusOut'):Add(function() self:Keep() end)
  end
  self:OnClick('open', function() Guild.Ask('open', { autoapproval = self:Child 'open'.Selected }) end)
  self:OnClick('crest', function() self:NextCrest() end)
  self:OnClick('found', function()
    Guild.Ask('found', { guildname = self:Child 'called.title'.Text, icon = { image = self.guild.crest } })
  end, self.Once)
  -- Enter looks whether there is a guild of that name already: it comes first then, though the list may not have had room for it.
  self:Child 'called.title'.OnSubmit:Add(function()
    if self:Child 'called.title'.Text ~= '' then Guild.Search(self:Child 'called.title'.Text) end
  end)
  self:HearMessage('Server_Search_Guild_Rsp', function(answer)
    if not answer.issearch then return Notices.Show(Text 'friends.nobody') end
    local others = self.guild.others
    for place, other in ipairs(others) do
      if other.guild == answer.guildinfo.guildid then
        table.remove(others, place)
        break
      end
    end
    table.insert(others, 1, Guild.Found())
    self:List(self.view:GetController 'page'.SelectedPage)
  end)
  self:OnClick('grow', Guild.Grow)
  self:OnClick('leave', function()
    uiMgr:OpenWindow('QuestionWnd', true, {
      text = Text('guild.leaving', self.guild.name), yes = Text 'guild.leave', act = function() Guild.Ask 'leave' end,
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
    Chat.Choose(CS.ChatManager.GetInstance():GetBaseChatMsgFromType(CS.ChatChannelType.Union))
    openFriends():Speak()
  end)
  self:Hear('LevelMsg_OnChangeGuildInfo', function() self:Shown() end)
  for _, news in ipairs { 'Server_Guild_Rsp', 'Server_Ban_Social' } do self:HearMessage(news, function() self:Shown() end) end
end

-- Those who lead may write there. It holds when they go on to something else, or close the window.
local texts <const> = { about = 'slogan', notice = 'notice' }

-- What was written there, until the lobby has accepted it: what is refused waits in its place to be written otherwise. And what of it
-- has no answer yet.
local written, unanswered = {}, {}

local function ask(part)
  unanswered[part] = true
  Guild.Ask(part, { [texts[part]] = written[part] })
end

Net.Hear('Server_Guild_Rsp', function(answer)
  for part in pairs(texts) do
    if Guild.IsAbout(answer, part) then
      unanswered[part] = nil
      if Guild.Accepts(answer) then written[part] = nil end
    end
  end
end)

-- The lobby may not have heard it before the line was lost.
CS.GameApp.Instance:AddEventListener('GameServerReconnectSuccessMsg', function()
  for part in pairs(unanswered) do ask(part) end
end)

-- Another role has written nothing.
Net.Hear('Server_EnterGame_res', function() written, unanswered = {}, {} end)

function GuildWnd:Keep()
  for part in pairs(texts) do
    local text = self:Child(part).Text
    if Guild.Leads() and text ~= self.kept[part] then
      written[part] = text
      ask(part)
    end
    self.kept[part] = text
  end
end

function GuildWnd:Close()
  self:Keep()
  Window.Close(self)
end

-- There is a list of pictures to choose from; a click shows the next.
function GuildWnd:NextCrest()
  if Guild.IsIn() and not Guild.Leads() then return end
  local images, chosen = {}, 0
  for _, image in pairs(CS.GuildIconClass.GuildIconNameList[0]) do
    table.insert(images, image)
    if image == self.guild.crest then chosen = #images end
  end
  self.guild.crest = images[chosen % #images + 1]
  self:Show { crest = 'ui://Common/' .. self.guild.crest }
  if Guild.IsIn() then Guild.Ask('crest', { icon = { image = self.guild.crest } }) end
end

-- What is being written stays as it is. Where somebody has only clicked, he sees what another one who leads has written meanwhile:
-- else he would put back what stood there before.
function GuildWnd:Shown()
  if not self.guild or self.guild.me == 'member' and not Guild.IsIn() then Guild.Ask 'list' end -- the one he has left is another now
  local drawn = Guild.Describe()
  if Guild.Leads() then drawn.about, drawn.notice = written.about or drawn.about, written.notice or drawn.notice end
  local before = self.kept or {}
  self.kept = { about = drawn.about, notice = drawn.notice }
  for part in pairs(texts) do
    local field = self:Child(part)
    if field.HasFocus and field.Text ~= before[part] then drawn[part] = field.Text end
  end
  self:Draw(drawn)
end

-- guild: what is said of it, and rows of "people", the player's "own" among them, of those whose "wishes" is to join, and of
-- "others"
function GuildWnd:Draw(guild)
  self.guild = guild
  self:Show {
    me = guild.me, crest = 'ui://Common/' .. guild.crest, name = guild.name, level = guild.level, honour = guild.honour,
    about = guild.about, notice = guild.notice, grow = guild.grows or false, news = #guild.wishes > 0 and { title = #guild.wishes },
    cost = guild.cost or '', barred = guild.barred or false, paper = guild.leads, -- where only leaders can write
  }
  self:Child('open').Selected = guild.open
  self:Child('open').Enabled = guild.leads
  for part in pairs(texts) do self:Child(part).Touchable = guild.leads end
  local page = self.view:GetController 'page'
  if self.me ~= guild.me then page.SelectedPage = guild.me == 'stranger' and 'others' or 'people' end
  self.me = guild.me
  self:List(page.SelectedPage)
end

function GuildWnd:List(page)
  self:Fill('people', self.guild[page], function(row, person)
    Show.Values(row, {
      title = person.title, icon = person.icon, rank = person.rank, level = person.level, seen = person.seen, state = person.state,
    })
  end)
  if page == 'people' and self.guild.own then self:Child('people').SelectedIndex = self.guild.own - 1 end
end

return GuildWnd
