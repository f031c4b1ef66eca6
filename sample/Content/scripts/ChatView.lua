-- The chat in a window: a tab for each channel and private partner, the messages of the selected one, and the field for a new one.
-- ChatView(window) returns functions to draw and to use it.

local Chat = require 'Chat'
local Show = require 'Show'
local Team = require 'Team'
local Text = require 'Text'

-- The colours of names: the player's own, and all others.
local ownColor <const>, otherColor <const> = '#9c3f30', '#41606a'

-- The emoji in the menu.
local emoji <const> = '😀😂😊😉😍😎😴😢😮😡👍👎👋🙏💪❤⭐🎉🎁🔥🌱🌻🍓🍄🍞🍲🐰🐗🐸🦇🏠⛺🌙☔❄❓'

-- Makes older symbols look like emoji.
local emojiVariant <const> = 0xFE0F

-- The width of a tab, its minimum when there are many, and the gap between two.
local tabWidth <const>, minTabWidth <const>, gap <const> = 117, 72, 3

return function(window)
  local tabs, lines, field = window:Child 'channels', window:Child 'lines', window:Child 'say.title'
  local view, shownTarget, emojiMenu = {}, nil, nil
  tabs:SetVirtual() -- there may be hundreds
  lines:SetVirtual()

  -- Makes the tabs narrower when there are many, except the first one with its long name. The mouse wheel scrolls to the others.
  local function drawTabs(channels, selected)
    local width = math.max(minTabWidth, math.min(tabWidth, (tabs.Width - tabWidth) // (#channels - 1) - gap))
    window:Fill('channels', channels, function(row, channel)
      row.Width = channel == channels[1] and tabWidth or width
      Show.Values(row, { title = channel.name, news = channel.news and { title = channel.news } or false })
    end)
    tabs.SelectedIndex = selected - 1
  end

  -- Returns the first message in view, its index, and its distance from the top. Nil at the end, where the list follows new messages.
  local function findAnchor()
    local pane = lines.ScrollPane
    if pane.PosY >= pane.ContentHeight - pane.ViewHeight - 1 then return end
    for child = 0, lines.ChildCount - 1 do
      local index = lines:ChildIndexToItemIndex(child) + 1
      local message = window.rows.lines[index].message
      if message then return message, index, lines:GetChildAt(child).Y - pane.PosY end
    end
  end

  -- Replaces the messages. While the player reads older ones, they stay where they are, even if there are more above them now.
  local function drawLines(rows)
    local message, previousIndex, distance = findAnchor()
    window:Fill('lines', rows, function(row, line)
      local text = CS.RichText.Escape(line.text)
      if line.by then
        text = ('[b][color=%s]%s[/color][/b]  %s'):format(line.me and ownColor or otherColor, CS.RichText.Escape(line.by), text)
      end
      Show.Values(row, { title = text, time = line.time or '', from = line.by and 'other' or 'game' })
    end)
    for index, line in ipairs(message and rows or {}) do
      if line.message == message and index ~= previousIndex then
        view.ScrollToEnd()
        lines:ScrollToView(index - 1) -- from the end, so that the message is at the top
        lines.ScrollPane.PosY = lines.ScrollPane.PosY - distance
      end
    end
  end

  function view.ScrollToEnd() lines:ScrollToView(lines.NumItems - 1) end

  -- channels: see Chat.Targets. In example data, they have "lines" instead of a target.
  function view.Draw(channels)
    local selected = 1
    for index, channel in ipairs(channels) do
      if channel.selected then selected = index end
    end
    local channel = channels[selected]
    drawTabs(channels, selected)
    drawLines(channel.lines or Chat.LinesOf(channel.target))
    if channel.target then Chat.RestoreDraft(field) end
    local plays = channel.target and Chat.AutoPlaysVoices(channel.target)
    window:Child('plays').Enabled, window:Child('plays').Selected = plays ~= nil, plays or false
    if shownTarget == channel.target then return end
    shownTarget = channel.target
    tabs:ScrollToView(selected - 1) -- only now, because the player may be looking at other tabs
    view.ScrollToEnd()
  end

  function view.Update() view.Draw(Chat.Targets()) end

  -- Selects a channel or partner, so that the player can write there.
  function view.Open(target)
    Chat.Choose(target)
    view.Update()
    field:RequestFocus() -- otherwise, letters would open other windows
  end

  function view.Dispose()
    if emojiMenu then emojiMenu:Dispose() end
    CS.ChatManager.GetInstance():CancelVoice()
    Chat.Leave()
  end

  local function drawRecording()
    local isRecording = Chat.IsRecording()
    window:Child('speak.icon').Url = isRecording and 'ui://Common/mark-done' or 'ui://Common/mark-voice'
    field.PromptText = isRecording and Text 'chat.speaking' or ''
  end

  local function openEmojiMenu()
    if not emojiMenu then
      emojiMenu = CS.PopupMenu 'ui://Friends/EmojiMenu'
      for _, code in utf8.codes(emoji) do
        local picture = utf8.char(code, emojiVariant)
        emojiMenu:AddItem(picture, function()
          field.Text = field.Text .. picture
          field:RequestFocus()
        end)
      end
    end
    emojiMenu:Show(window:Child 'emoji', CS.PopupDirection.Up)
  end

  field.MaxLength = 200 -- as in the main window; the service accepts little more
  Chat.BindField(field)
  -- The main window shows the same draft.
  field:On('onFocusOut'):Add(function() CS.GameApp.Instance:DispatchEvent('LevelMsg_ChannelChangeMessage', Chat.Target().target) end)
  field.OnSubmit:Add(view.ScrollToEnd)
  window:OnClick('send', function()
    Chat.Send(field)
    view.ScrollToEnd()
  end)
  window:OnClick('speak', function()
    Chat.ToggleRecording()
    drawRecording()
  end)
  window:OnEvent('OnMessagErrorNotify', drawRecording)
  window:OnClick('emoji', openEmojiMenu)
  window:OnClick('plays', function() Chat.SetAutoPlay(Chat.Target().target, window:Child('plays').Selected) end)
  window:OnChoose('channels', function(channel)
    if not channel.target then return end -- in example data
    Chat.Choose(channel.target)
    view.Update()
  end)
  window:OnChoose('lines', function(line)
    if line.voice then Chat.Play(line.voice) end
    if line.team and not line.me then Team.RequestToJoin(line.team) end
    if line.asks then Chat.AskGuide(line.asks) end
    if line.before then Chat.LoadEarlier(line.before) end
  end)
  Chat.OnChange(window, view.Update)
  return view
end
