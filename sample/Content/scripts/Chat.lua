-- What is said in the channels and in private, as windows show it.

local Language = require 'Language'
local Net = require 'Net'
local Notices = require 'Notices'
local Text = require 'Text'
local When = require 'When'

local manager = CS.ChatManager.GetInstance()
local kinds, contents = CS.ChatChannelType, CS.ChatContentType

local Chat = {}

-- The channels in which the player can write, in the order in which they are shown.
local channels <const> = { kinds.World, kinds.Current, kinds.Team, kinds.Union, kinds.Recruit }

-- Each language has its own world channel.
local function nameOf(channel)
  local name = Text(CS.ChatManager.GetChannelName(channel))
  return channel == kinds.World and Language.Name() and ('%s (%s)'):format(name, Language.Name()) or name
end

-- Where what is spoken can play by itself, and how the player's wish is remembered.
local voices <const> = {
  { channel = kinds.Team, wish = 'PlaysTeamVoices' }, { channel = kinds.World, wish = 'PlaysWorldVoices' },
  { channel = kinds.Union, wish = 'PlaysGuildVoices' }, { channel = kinds.Private, wish = 'PlaysPrivateVoices' },
}

-- What the game itself has to say, by its kind.
local news <const> = { [3] = 'chat.level' }

-- So many lines come at once of what was said before.
local page <const> = 40

-- So many questions can be asked of who knows the valley.
local questions <const> = 3

local function lineOf(said)
  local new = said.SystemContent
  if new then return { text = new.Extra ~= '' and new.Extra or Text(news[new.Type], new.Para) } end
  if said.MsgType == CS.ChatMsgType.TIME then return { text = When(said.CreateTime) } end
  if said.FromUserName == '' then return { text = said.Content } end
  if said.ContentType == contents.NPC then
    return { by = Text(said.FromUserName), text = Text(said.NpcChatMsg.contentID), time = When(said.CreateTime) }
  end
  local voice, call = said.VoiceMsg, said.RecruitMsg
  return {
    team = call and call.TeamId,
    by = said.FromUserName, me = said.FromUserID == manager.CurrentUserID, time = When(said.CreateTime),
    text = voice and Text('chat.voice', (voice.time + 500) // 1000) .. ' ' .. voice.transTxt or call and Text('chat.calls', call.Num) or said.Content,
    voice = voice,
  }
end

function Chat.Lines(list)
  local lines = {}
  for _, said in pairs(list or {}) do table.insert(lines, lineOf(said)) end
  return lines
end

-- Somebody who is no player, and waits for questions: they always stand below all else.
function Chat.IsNpc(target) return target.FromUserID == 'Npc' end

local function addQuestions(lines)
  table.insert(lines, { text = Text 'npc.ask' })
  for number = 1, questions do table.insert(lines, { text = '- ' .. Text('npc.question' .. number), asks = number }) end
end

-- Asks for what was said before.
function Chat.Earlier(target) manager:AskForEarlier(target) end

function Chat.Ask(number) manager:AddNpcAnswerMessage(Text('npc.answer' .. number)) end

-- What was said to a target, and by it.
function Chat.LinesOf(target)
  local lines = Chat.Lines(manager:LinesOf(target))
  if Chat.IsNpc(target) then addQuestions(lines) end
  if #lines >= page then table.insert(lines, 1, { text = Text 'chat.earlier', before = target }) end
  return lines
end

local function describe(target, name)
  return { target = target, name = name, news = target.IsHaveNewMessage and '!' }
end

-- The channels in which the player is, or has left something unsaid.
local function openChannels()
  local found = {}
  for _, channel in ipairs(channels) do
    local target = manager:GetBaseChatMsgFromType(channel)
    if target.BShow or target.HasUnsaid then table.insert(found, describe(target, nameOf(channel))) end
  end
  return found
end

-- Everybody whom the player can talk to: the channels, and those with whom he has talked in private, the last one first. Who is
-- deleted has no name.
function Chat.Targets()
  local found, partners = openChannels(), {}
  for _, partner in pairs(manager.Partners) do
    if partner.FromUserName ~= '' then table.insert(partners, partner) end
  end
  table.sort(partners, function(one, other) return one.LastChannelMsgTime > other.LastChannelMsgTime end)
  for _, partner in ipairs(partners) do table.insert(found, describe(partner, partner.FromUserName)) end
  return found
end

-- Whom the player writes to while no window is open: the last one that he has chosen, or those who are near. It is asked with each
-- letter that he writes, however many have written to him.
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

-- Somebody to talk with in private.
function Chat.With(id, name)
  return manager:BuildFriendsChannel(id, name)
end

-- Whether what is spoken there plays by itself; nil: it never does.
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

-- The player has chosen it himself.
function Chat.Play(voice)
  if voice.state == CS.MessageState.Failed and voice.downLocalPath == '' then Notices.Show(Text 'chat.lost') end
  manager:RemoveVoiceMessage(voice)
  CS.OfflineVoiceManager.Instance:OnPlay(voice)
end

-- One has come or is lost, or the one before has ended.
for _, event in ipairs { 'OnMessagDownloadEndNotify', 'OnMessagePlayEndNotify' } do
  CS.GameApp.Instance:AddEventListener(event, function() manager:CheckAutoVoiceMessagePlay() end)
end

function Chat.Choose(target)
  local last = manager.CurrentBaseMsg
  manager:SetCurrentChatTarget(target)
  manager:CheckAutoVoiceMessagePlay()
  if target ~= last then CS.GameApp.Instance:DispatchEvent('LevelMsg_ChannelChangeMessage', target) end
end

-- The end of a ban that never ends.
local never <const> = -1

-- Why the player can't write there now. Nil if they can.
local function refusal(target)
  if target.Type == kinds.Recruit then return Text 'chat.onlyCalls' end
  local guilds = CS.GuildManager.Instance
  if guilds.IsBanText and guilds.EndBanTextTime == never then return Text 'chat.banned' end
  local ban = guilds.IsBanText and guilds.EndBanTextTime - CS.UtilFunc.ServerNow() // 1 or 0
  local wait = math.max(ban, manager.ForbidTime, target.DistanceTalkTime)
  if wait > 0 then return Text('chat.wait', wait) end
end

-- Says whether it could be said.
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

-- Something spoken goes to whom the player writes to: the first call begins it, and the next one ends and sends it. Says which.
local speaks = false

-- Another role hasn't begun.
Net.Hear('Server_EnterGame_res', function() speaks = false end)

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

-- The field where the player writes to whom he has chosen. What he writes waits there for each of them, and so does what was
-- refused, whatever becomes of the window.
function Chat.Write(field)
  field.OnChanged:Add(function()
    local target = Chat.Target().target
    target.Draft = field.Text
    if field.Text ~= '' or Chat.Target().target == target then return end
    CS.GameApp.Instance:DispatchEvent('LevelMsg_NewChatMessage', true) -- it was there only for what stood in the field
  end)
  field:On('onFocusIn'):Add(function() Chat.GoOnWriting(field) end)
  field.OnSubmit:Add(function() Chat.Send(field) end)

  -- Whoever looks for his last line stays in this one: from a button on, his letters would be the game's keys.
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

-- What people say who are no players stands in the chat, too.
CS.GameApp.Instance:AddEventListener('LevelMsg_NPCTalkMsg', function(event) manager:AddNpcMessage(event.Data) end)

-- Calls back when something has been said, or somebody can be talked to who couldn't before.
function Chat.Hear(wnd, callback)
  for _, event in ipairs { 'LevelMsg_NewChatMessage', 'LevelMsg_RefreshMessageList', 'LevelMsg_RemoveChatTarget' } do
    wnd:Hear(event, callback)
  end
end

-- With a sign of the channel, as they stand side by side.
local function smallLines()
  local lines, place = Chat.Lines(manager:GetMiniChatMsgs()), 0
  for _, said in pairs(manager:GetMiniChatMsgs()) do
    place = place + 1
    local line, sign = lines[place], CS.ChatManager.GetMiniChannelName(said.Type)
    if line.by and said.Type ~= kinds.Current and sign > 0 then line.by = ('[%s] %s'):format(Text(sign), line.by) end
  end
  return lines
end

-- Shows the latest lines in the corner of a window. Enter begins a line there, and ends it.
function Chat.Small(wnd)
  manager:SetMiniChat(kinds.Current, true)
  for _, voice in ipairs(voices) do manager:SetVoiceChat(voice.channel, CS.Preferences.GetInt(voice.wish) == 1) end
  local say = wnd:Child 'chat.say'
  local function draw()
    wnd:Draw { chat = smallLines() }
    say.PromptText = Text('chat.to', Chat.Target().name)
    Chat.GoOnWriting(say)
  end
  -- Where only calls are heard he has looked at them, and now wants to say something.
  say:On('onFocusIn'):Add(function()
    if Chat.Target().target.Type == kinds.Recruit then Chat.Choose(manager:GetBaseChatMsgFromType(kinds.Current)) end
  end)
  Chat.Write(say)
  say.OnSubmit:Add(function() CS.Stage.Instance.Focus = nil end)
  wnd:OnKey('Enter', function()
    return function() say:RequestFocus() end -- going down, the key would end the line at once
  end)
  Chat.Hear(wnd, draw)
  for _, event in ipairs { 'LevelMsg_ChannelChangeMessage', 'Game_Language_Changed' } do wnd:Hear(event, draw) end
  draw()
end

return Chat
