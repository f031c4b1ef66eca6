-- Messages in the channels and in private, as windows show them.

local Advice = require 'Advice'
local BanTime = require 'BanTime'
local Language = require 'Language'
local LoginFlow = require 'LoginFlow'
local Net = require 'Net'
local Notices = require 'Notices'
local Text = require 'Text'
local FormatTime = require 'FormatTime'

local manager = CS.ChatManager.GetInstance()
local kinds, contents = CS.ChatChannelType, CS.ChatContentType

local Chat = {}

-- The channels in which players can write, in the order of their tabs.
local channels <const> = { kinds.World, kinds.Current, kinds.Team, kinds.Union, kinds.Recruit }

-- Each language has its own world channel.
local function nameOf(channel)
  local name = Text(CS.ChatManager.GetChannelName(channel))
  return channel == kinds.World and Language.Name() and ('%s (%s)'):format(name, Language.Name()) or name
end

-- The channels in which voice messages can play automatically, and the preference for each.
local voices <const> = {
  { channel = kinds.Team, preference = 'PlaysTeamVoices' }, { channel = kinds.World, preference = 'PlaysWorldVoices' },
  { channel = kinds.Union, preference = 'PlaysGuildVoices' }, { channel = kinds.Private, preference = 'PlaysPrivateVoices' },
}

-- The texts of messages from the game, by their type.
local gameMessages <const> = { [3] = 'chat.level' }

-- The number of earlier messages that arrive at a time.
local pageSize <const> = 40

local function describeMessage(message)
  local system = message.SystemContent
  if system then return { text = system.Extra ~= '' and system.Extra or Text(gameMessages[system.Type], system.Para) } end
  if message.MsgType == CS.ChatMsgType.TIME then return { text = FormatTime(message.CreateTime) } end
  if message.FromUserName == '' then return { text = message.Content } end
  if message.ContentType == contents.NPC then
    return { by = Text(message.FromUserName), text = Text(message.NpcChatMsg.contentID), time = FormatTime(message.CreateTime) }
  end
  local voice, recruitment, text = message.VoiceMsg, message.RecruitMsg, message.Content
  if voice then
    text = Text('chat.voice', (voice.time + 500) // 1000) .. ' ' .. voice.transTxt
  elseif recruitment then
    text = Text('chat.calls', recruitment.Num)
  end
  return {
    by = message.FromUserName, me = message.FromUserID == manager.CurrentUserID, time = FormatTime(message.CreateTime), text = text,
    voice = voice, team = recruitment and recruitment.TeamId,
  }
end

function Chat.Lines(list)
  local lines = {}
  for _, message in pairs(list or {}) do
    local line = describeMessage(message)
    line.message = message
    table.insert(lines, line)
  end
  return lines
end

-- Whether this is the chat with the valley's guide, which always ends with some questions to ask.
function Chat.IsGuide(target) return target.FromUserID == 'Npc' end

local function addQuestions(lines)
  table.insert(lines, { text = Text 'npc.ask' })
  for _, topic in ipairs(Advice.suggestions) do
    local question = Text('npc.question.' .. topic)
    table.insert(lines, { text = '- ' .. question, asks = question })
  end
end

function Chat.LoadEarlier(target) manager:AskForEarlier(target) end

function Chat.AskGuide(question)
  manager:AddMessageToNpc(question)
  manager:AddNpcAnswerMessage(Advice.For(question))
end

-- Returns the messages of a channel or partner.
function Chat.LinesOf(target)
  local lines = Chat.Lines(manager:LinesOf(target))
  if Chat.IsGuide(target) then addQuestions(lines) end
  if #lines >= pageSize then table.insert(lines, 1, { text = Text 'chat.earlier', before = target }) end
  return lines
end

local function describeTab(target, name)
  return { target = target, name = name, news = target.IsHaveNewMessage and '!' }
end

-- Returns the channels that the player is in, and those with an unfinished message.
local function openChannels()
  local found = {}
  for _, channel in ipairs(channels) do
    local target = manager:GetBaseChatMsgFromType(channel)
    if target.BShow or target.HasUnsaid then table.insert(found, describeTab(target, nameOf(channel))) end
  end
  return found
end

-- Returns all tabs: the channels, then private partners with the latest one first. Deleted players have no name.
function Chat.Targets()
  local selected = Chat.Target().target
  local found, partners = openChannels(), {}
  for _, partner in pairs(manager.Partners) do
    if partner.FromUserName ~= '' then table.insert(partners, partner) end
  end
  table.sort(partners, function(one, other) return one.LastChannelMsgTime > other.LastChannelMsgTime end)
  for _, partner in ipairs(partners) do table.insert(found, describeTab(partner, partner.FromUserName)) end
  for _, tab in ipairs(found) do tab.selected = tab.target == selected end
  return found
end

-- Returns the channel or partner that the player is writing to, or else players nearby.
-- Called for each typed letter, so it doesn't build the whole list of partners.
function Chat.Target()
  local chosen = manager.CurrentBaseMsg
  for _, found in ipairs(openChannels()) do
    if chosen == found.target then return found end
  end
  if chosen and chosen.FromUserName ~= '' and manager:GetFriendsChannel(chosen.FromUserID) == chosen then
    return describeTab(chosen, chosen.FromUserName)
  end
  manager:SetCurrentBaseMsg(kinds.Current)
  return describeTab(manager.CurrentBaseMsg, nameOf(kinds.Current))
end

function Chat.ChannelFor(id, name)
  return manager:BuildFriendsChannel(id, name)
end

-- Whether voice messages play automatically there. Nil if they can't.
function Chat.AutoPlaysVoices(target)
  for _, voice in ipairs(voices) do
    if voice.channel == target.Type then return CS.Preferences.GetInt(voice.preference) == 1 end
  end
end

function Chat.SetAutoPlay(target, plays)
  for _, voice in ipairs(voices) do
    if voice.channel == target.Type then CS.Preferences.Set(voice.preference, plays and 1 or 0) end
  end
  manager:SetVoiceChat(target.Type, plays)
  manager:CheckAutoVoiceMessagePlay()
end

-- Plays a voice message that the player has clicked on.
function Chat.Play(voice)
  if voice.state == CS.MessageState.Failed and voice.downLocalPath == '' then Notices.Show(Text 'chat.lost') end
  manager:RemoveVoiceMessage(voice)
  CS.OfflineVoiceManager.Instance:OnPlay(voice)
end

-- The next voice message may be able to play: it was downloaded, or the previous one has ended.
for _, event in ipairs { 'OnMessagDownloadEndNotify', 'OnMessagePlayEndNotify' } do
  CS.GameApp.Instance:AddEventListener(event, function() manager:CheckAutoVoiceMessagePlay() end)
end

function Chat.Choose(target)
  local last = manager.CurrentBaseMsg
  manager:SetCurrentChatTarget(target)
  manager:CheckAutoVoiceMessagePlay()
  if target ~= last then CS.GameApp.Instance:DispatchEvent('LevelMsg_ChannelChangeMessage', target) end
end

-- Where the player last sent a message.
local lastTarget

-- Called when the player stops reading or writing. Without an unfinished message, the next one goes where the last one went: players
-- may have only looked at other messages.
function Chat.Leave()
  if not Chat.Target().target.HasUnsaid then Chat.Choose(lastTarget or manager:GetBaseChatMsgFromType(kinds.Current)) end
end

-- Returns why the player can't write there now. Nil if they can.
local function rejection(target)
  if target.Type == kinds.Recruit then return Text 'chat.onlyCalls' end
  local ban = BanTime(CS.GuildManager.Instance.IsBanText, CS.GuildManager.Instance.EndBanTextTime)
  if ban == math.huge then return Text 'chat.banned' end
  local wait = math.max(ban, manager.ForbidTime, target.DistanceTalkTime)
  if wait > 0 then return Text('chat.wait', wait) end
end

-- Whether the player has just written to players nearby, and the list of these players hasn't arrived yet.
local awaitsReaders = false

Net.Listen('Server_Room_Playerlist_Rsp', function(room)
  if awaitsReaders and #room.playerlist < 2 then Notices.Show(Text 'chat.alone') end
  awaitsReaders = false
end)

-- Returns whether the message could be sent.
function Chat.Post(text)
  local target = Chat.Target().target
  if Chat.IsGuide(target) then
    lastTarget = target
    target.Draft = '' -- the answer redraws the main window, which would show the question as unfinished
    Chat.AskGuide(text)
    return true
  end
  local reason = rejection(target)
  if reason then
    Notices.Show(reason)
    return false
  end
  lastTarget = target
  manager:SendMessage(text)
  if target.Type == kinds.Current then
    awaitsReaders = true -- friends who are somewhere else wouldn't get it
    Net.Send 'Client_Room_Playerlist_Req'
  end
  return true
end

-- Whether a voice message is being recorded, or has reached the maximum length. The player can send it.
function Chat.IsRecording() return manager.HasUnsentVoice end

-- Starts a voice message, or sends it.
function Chat.ToggleRecording()
  if Chat.IsRecording() then
    manager.IsAutoSendVoiceMessage = true
    return manager:StopVoice()
  end
  local reason = rejection(Chat.Target().target)
  if reason then return Notices.Show(reason) end
  if not manager:RecordVoice() then return Notices.Show(Text 'chat.mute') end
  manager.IsAutoSendVoiceMessage = false -- otherwise, a message that reaches the maximum length would be sent by itself
end

-- Whether the team has moved on while the player was typing.
local isInterrupted = false

-- Lets the player write in a field. Each channel and partner keeps its unfinished message, even when the window closes.
function Chat.BindField(field)
  field.OnChanged:Add(function()
    local target = Chat.Target().target
    target.Draft = field.Text
    if field.Text ~= '' or Chat.Target().target == target then return end
    CS.GameApp.Instance:DispatchEvent('LevelMsg_NewChatMessage', true) -- without a draft, this channel is no longer listed
  end)
  field:On('onFocusIn'):Add(function() Chat.RestoreDraft(field) end)
  field:On('onFocusOut'):Add(function()
    isInterrupted = field.Text ~= '' and not field.OnStage and LoginFlow.stage == 'entering'
  end)
  field.OnSubmit:Add(function() Chat.Send(field) end)

  -- These keys would move the focus to a button, and the next letters would open windows.
  field:On('onKeyDown'):Add(function(event)
    local key = event.InputEvent.Key
    if key == CS.Key.Up or key == CS.Key.Down or key == CS.Key.Tab and not uiMgr:TopWindow() then event:PreventDefault() end
  end)
end

function Chat.Send(field)
  if not field.Text:find '%S' or Chat.Post(field.Text) then field.Text = '' end
  Chat.RestoreDraft(field)
end

function Chat.RestoreDraft(field)
  local text = Chat.Target().target:RestoreDraft()
  if field.Text ~= text then field.Text = text end
end

-- Conversations with NPCs are also shown in the chat.
CS.GameApp.Instance:AddEventListener('LevelMsg_NPCTalkMsg', function(event) manager:AddNpcMessage(event.Data) end)

-- Calls back after a new message, and when the list of partners changes.
function Chat.OnChange(wnd, callback)
  for _, event in ipairs { 'LevelMsg_NewChatMessage', 'LevelMsg_RefreshMessageList', 'LevelMsg_RemoveChatTarget' } do
    wnd:OnEvent(event, callback)
  end
end

-- Returns the latest messages of all channels, with the name of the channel.
local function latestLines()
  local lines = Chat.Lines(manager:GetMiniChatMsgs())
  for _, line in ipairs(lines) do
    local channel = line.message.Type
    local nameId = CS.ChatManager.GetMiniChannelName(channel)
    if line.by and channel ~= kinds.Current and nameId > 0 then line.by = ('[%s] %s'):format(Text(nameId), line.by) end
  end
  return lines
end

-- The space between the recipient's name and the message.
local gap <const> = 4

-- Shows the latest messages in the corner of a window. Enter starts and sends a message. Returns a table with the function
-- Open(target), which starts a message to a channel or partner.
function Chat.ShowLatest(wnd)
  for _, channel in ipairs { kinds.Current, kinds.World } do manager:SetMiniChat(channel, true) end
  for _, voice in ipairs(voices) do manager:SetVoiceChat(voice.channel, CS.Preferences.GetInt(voice.preference) == 1) end
  local to, say = wnd:Child 'chat.to', wnd:Child 'chat.say'
  local function draw()
    wnd:Draw { chat = latestLines() }
    to.Text, say.PromptText = Text('chat.to', Chat.Target().name), Text 'hud.say'
    say.Width = say.X + say.Width - to.X - to.Width - gap
    say.X = to.X + to.Width + gap
    Chat.RestoreDraft(say)
  end
  Chat.BindField(say)
  say:On('onFocusOut'):Add(Chat.Leave)

  -- Enter ends the typing. But after a click has opened the field, players may press Enter before they type.
  local isClicked = false
  say.OnChanged:Add(function() isClicked = false end)
  say:On('onFocusOut'):Add(function() isClicked = false end)
  say:On('onTouchBegin'):Add(function() isClicked = true end)
  say.OnSubmit:Add(function()
    if not isClicked then CS.Stage.Instance.Focus = nil end
    isClicked = false
  end)

  -- A click beside the chat ends the typing. Otherwise, letters would go into the chat again after the player has closed a window.
  wnd.view:On('onTouchBegin'):Add(function() CS.Stage.Instance.Focus = nil end)
  for _, part in ipairs { to, say, wnd:Child 'chat.lines' } do
    part:On('onTouchBegin'):Add(function(press) press:StopPropagation() end)
  end
  wnd:OnKey('Enter', function() say:RequestFocus() end)
  local function open(target)
    Chat.Choose(target)
    say:RequestFocus()
    isClicked = true
  end
  to.Touchable = true
  to.OnClick:Add(function()
    local channels = {}
    for _, channel in ipairs(Chat.Targets()) do
      if channel.target.Type ~= kinds.Recruit then
        table.insert(channels, { title = channel.name, act = function() open(channel.target) end })
      end
    end
    wnd:Menu(to, channels)
  end)
  Chat.OnChange(wnd, draw)
  for _, event in ipairs { 'LevelMsg_ChannelChangeMessage', 'Game_Language_Changed' } do wnd:OnEvent(event, draw) end
  draw()
  if isInterrupted then say:RequestFocus() end -- otherwise, the rest of the text would open windows
  return { Open = open }
end

return Chat
