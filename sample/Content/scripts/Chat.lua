-- Messages in the channels and in private, as windows show them.

local Language = require 'Language'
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

-- Where voice messages can play automatically, and the preference for each.
local voices <const> = {
  { channel = kinds.Team, wish = 'PlaysTeamVoices' }, { channel = kinds.World, wish = 'PlaysWorldVoices' },
  { channel = kinds.Union, wish = 'PlaysGuildVoices' }, { channel = kinds.Private, wish = 'PlaysPrivateVoices' },
}

-- Messages of the game, by their type.
local news <const> = { [3] = 'chat.level' }

-- The number of earlier messages that arrive at a time.
local page <const> = 40

-- The number of questions that the valley's guide answers.
local questions <const> = 3

local function lineOf(said)
  local new = said.SystemContent
  if new then return { text = new.Extra ~= '' and new.Extra or Text(news[new.Type], new.Para) } end
  if said.MsgType == CS.ChatMsgType.TIME then return { text = FormatTime(said.CreateTime) } end
  if said.FromUserName == '' then return { text = said.Content } end
  if said.ContentType == contents.NPC then
    return { by = Text(said.FromUserName), text = Text(said.NpcChatMsg.contentID), time = FormatTime(said.CreateTime) }
  end
  local voice, call = said.VoiceMsg, said.RecruitMsg
  return {
    team = call and call.TeamId,
    by = said.FromUserName, me = said.FromUserID == manager.CurrentUserID, time = FormatTime(said.CreateTime),
    text = voice and Text('chat.voice', (voice.time + 500) // 1000) .. ' ' .. voice.transTxt or call and Text('chat.calls', call.Num) or said.Content,
    voice = voice,
  }
end

function Chat.Lines(list)
  local lines = {}
  for _, said in pairs(list or {}) do table.insert(lines, lineOf(said)) end
  return lines
end

-- Whether this is the guide to the valley. The questions are always below the messages.
function Chat.IsNpc(target) return target.FromUserID == 'Npc' end

local function addQuestions(lines)
  table.insert(lines, { text = Text 'npc.ask' })
  for number = 1, questions do table.insert(lines, { text = '- ' .. Text('npc.question' .. number), asks = number }) end
end

function Chat.Earlier(target) manager:AskForEarlier(target) end

function Chat.Ask(number) manager:AddNpcAnswerMessage(Text('npc.answer' .. number)) end

-- Returns the messages of a channel or partner.
function Chat.LinesOf(target)
  local lines = Chat.Lines(manager:LinesOf(target))
  if Chat.IsNpc(target) then addQuestions(lines) end
  if #lines >= page then table.insert(lines, 1, { text = Text 'chat.earlier', before = target }) end
  return lines
end

local function describe(target, name)
  return { target = target, name = name, news = target.IsHaveNewMessage and '!' }
end

-- Returns the channels that the player is in, and those with an unfinished message.
local function openChannels()
  local found = {}
  for _, channel in ipairs(channels) do
    local target = manager:GetBaseChatMsgFromType(channel)
    if target.BShow or target.HasUnsaid then table.insert(found, describe(target, nameOf(channel))) end
  end
  return found
end

-- Returns all tabs: the channels, then private partners with the latest one first. Deleted players have no name.
function Chat.Targets()
  local found, partners = openChannels(), {}
  for _, partner in pairs(manager.Partners) do
    if partner.FromUserName ~= '' then table.insert(partners, partner) end
  end
  table.sort(partners, function(one, other) return one.LastChannelMsgTime > other.LastChannelMsgTime end)
  for _, partner in ipairs(partners) do table.insert(found, describe(partner, partner.FromUserName)) end
  return found
end

-- Returns the channel or partner that the main window writes to: the last one that the player has chosen, or players nearby.
-- Called for each typed letter, so it doesn't build the whole list of partners.
function Chat.Target()
  local chosen = manager.CurrentBaseMsg
  for _, found in ipairs(openChannels()) do
    if chosen == found.target then return found end
  end
  if chosen and chosen.FromUserName ~= '' and manager:GetFriendsChannel(chosen.FromUserID) == chosen then
    return describe(chosen, chosen.FromUserName)
  end
  manager:SetCurrentBaseMsg(kinds.Current)
  return describe(manager.CurrentBaseMsg, nameOf(kinds.Current))
end

function Chat.With(id, name)
  return manager:BuildFriendsChannel(id, name)
end

-- Whether voice messages play automatically there. Nil if they can't.
function Chat.PlaysVoices(target)
  for _, voice in ipairs(voices) do
    if voice.channel == target.Type then return CS.Preferences.GetInt(voice.wish) == 1 end
  end
end

function Chat.PlayVoices(target, plays)
  for _, voice in ipairs(voices) do
    if voice.channel == target.Type then CS.Preferences.Set(voice.wish, plays and 1 or 0) end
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

-- A message was downloaded or has failed, or the previous one has ended.
for _, event in ipairs { 'OnMessagDownloadEndNotify', 'OnMessagePlayEndNotify' } do
  CS.GameApp.Instance:AddEventListener(event, function() manager:CheckAutoVoiceMessagePlay() end)
end

function Chat.Choose(target)
  local last = manager.CurrentBaseMsg
  manager:SetCurrentChatTarget(target)
  manager:CheckAutoVoiceMessagePlay()
  if target ~= last then CS.GameApp.Instance:DispatchEvent('LevelMsg_ChannelChangeMessage', target) end
end

-- The end of a permanent ban.
local never <const> = -1

-- Returns why the player can't write there now. Nil if they can.
local function refusal(target)
  if target.Type == kinds.Recruit then return Text 'chat.onlyCalls' end
  local guilds = CS.GuildManager.Instance
  if guilds.IsBanText and guilds.EndBanTextTime == never then return Text 'chat.banned' end
  local ban = guilds.IsBanText and guilds.EndBanTextTime - CS.UtilFunc.ServerNow() // 1 or 0
  local wait = math.max(ban, manager.ForbidTime, target.DistanceTalkTime)
  if wait > 0 then return Text('chat.wait', wait) end
end

-- Returns whether the message could be sent.
function Chat.Say(text)
  local target = Chat.Target().target
  if Chat.IsNpc(target) then
    manager:AddNpcAnswerMessage(Text('npc.puzzled', text))
    return true
  end
  local why = refusal(target)
  if why then Notices.Show(why) else manager:SendMessage(text) end
  return not why
end

-- Whether the player is recording a voice message. The first call of Chat.Speak starts it, the next one sends it. Both return a
-- text for the player.
local speaks = false

Net.Listen('Server_EnterGame_res', function() speaks = false end)

function Chat.Speak()
  if speaks then
    speaks = false
    manager:StopVoice()
    return Text 'chat.spoken'
  end
  local why = refusal(Chat.Target().target)
  if why then return why end
  speaks = manager:RecordVoice()
  return Text(speaks and 'chat.speaking' or 'chat.mute')
end

-- Lets the player write in a field. Each channel and partner keeps its unfinished message, even when the window closes.
function Chat.Write(field)
  field.OnChanged:Add(function()
    local target = Chat.Target().target
    target.Draft = field.Text
    if field.Text ~= '' or Chat.Target().target == target then return end
    CS.GameApp.Instance:DispatchEvent('LevelMsg_NewChatMessage', true) -- the channel was only listed for its draft
  end)
  field:On('onFocusIn'):Add(function() Chat.GoOnWriting(field) end)
  field.OnSubmit:Add(function() Chat.Send(field) end)

  -- These keys would move the focus to a button, and the next letters would open windows.
  field:On('onKeyDown'):Add(function(event)
    local key = event.InputEvent.Key
    if key == CS.Key.Up or key == CS.Key.Down or key == CS.Key.Tab and not uiMgr:Uppermost() then event:PreventDefault() end
  end)
end

function Chat.Send(field)
  if not field.Text:find '%S' or Chat.Say(field.Text) then field.Text = '' end
  Chat.GoOnWriting(field)
end

function Chat.GoOnWriting(field)
  local text = Chat.Target().target:GoOnWriting()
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
local function smallLines()
  local lines, place = Chat.Lines(manager:GetMiniChatMsgs()), 0
  for _, said in pairs(manager:GetMiniChatMsgs()) do
    place = place + 1
    local line, sign = lines[place], CS.ChatManager.GetMiniChannelName(said.Type)
    if line.by and said.Type ~= kinds.Current and sign > 0 then line.by = ('[%s] %s'):format(Text(sign), line.by) end
  end
  return lines
end

-- Shows the latest messages in the corner of a window. Enter starts and sends a message.
function Chat.Small(wnd)
  manager:SetMiniChat(kinds.Current, true)
  for _, voice in ipairs(voices) do manager:SetVoiceChat(voice.channel, CS.Preferences.GetInt(voice.wish) == 1) end
  local say = wnd:Child 'chat.say'
  local function draw()
    wnd:Draw { chat = smallLines() }
    say.PromptText = Text('chat.to', Chat.Target().name)
    Chat.GoOnWriting(say)
  end
  -- Nobody can write in the recruitment channel, so the player gets the nearby one.
  say:On('onFocusIn'):Add(function()
    if Chat.Target().target.Type == kinds.Recruit then Chat.Choose(manager:GetBaseChatMsgFromType(kinds.Current)) end
  end)
  Chat.Write(say)
  say.OnSubmit:Add(function() CS.Stage.Instance.Focus = nil end)
  wnd:OnKey('Enter', function()
    return function() say:RequestFocus() end -- otherwise, the same key press would send the message
  end)
  Chat.OnChange(wnd, draw)
  for _, event in ipairs { 'LevelMsg_ChannelChangeMessage', 'Game_Language_Changed' } do wnd:OnEvent(event, draw) end
  draw()
end

return Chat
