-- Decides which presses of keys and the mouse count, before any window gets them. See "What a press means" in CONTRIBUTING.md.

local stage = CS.Stage.Instance

local Presses = {
  reactionTime = 0.5, -- how many seconds players need to notice that something has appeared or closed
  isSecondClick = false, -- whether this is the second click of a double click, which doesn't count: see Window:OnEachClick
  secondsSinceSameKey = 0, -- between the last two presses of the same key, even if they didn't count
}

-- The last press that counted (a key or 'click') and its frame. And until when presses are ignored: repetitions of one, or all of them.
local lastPress, pressFrame, ignoredUntil = 'click', 0, {}

-- Whether what happens now is caused by the player's press.
function Presses.IsHandling() return pressFrame == CS.Clock.Frame end

-- Called when the player's last press has made something appear or close, although that takes until a later frame.
function Presses.IgnoreRepetition() ignoredUntil[lastPress] = CS.Clock.RealTime + Presses.reactionTime end

-- Called when something appears or closes. Until players can have seen it, they mean what was there before, so no press counts. If their own
-- press has caused the change, only repetitions of that press don't count.
function Presses.Interrupt()
  if Presses.IsHandling() then return Presses.IgnoreRepetition() end
  ignoredUntil.all = CS.Clock.RealTime + Presses.reactionTime
end

-- repetition: a key, or 'click' for the second click of a double click. False for other clicks.
local function isIgnored(repetition)
  return CS.Clock.RealTime < math.max(ignoredUntil[repetition] or 0, ignoredUntil.all or 0)
end

-- Whether a text field has the keyboard.
function Presses.IsTyping()
  local focus = stage.Focus
  return focus ~= nil and focus:IsOrExtends(CS.GTextInput)
end

-- After such a pause, in seconds, players have stopped typing.
local typingPause <const> = 1

-- The keys that can leave a text field. All others belong to its text.
local leavesText <const> = {
  [CS.Key.Enter] = true, [CS.Key.Escape] = true, [CS.Key.Tab] = true, [CS.Key.Up] = true, [CS.Key.Down] = true,
}

-- The last key that belongs to a text, or nil if the text is still empty. And until when the next key belongs to it, too.
local typedKey, typingUntil = nil, 0

-- Called when players begin a text, although there is no field for it.
function Presses.BeginText() typedKey, typingUntil = nil, CS.Clock.RealTime + typingPause end

-- Returns whether a key belongs to a text. If something takes the keyboard from the text field, players who type on haven't noticed that.
-- Players who press the same key again have: they wonder why it does nothing. No text begins with Escape or Space.
local function isTyped(key)
  local isExpired = CS.Clock.RealTime >= typingUntil
  if Presses.IsTyping() then
    if leavesText[key] then
      typingUntil = 0
      return false
    end
  elseif isExpired or not typedKey and (key == CS.Key.Escape or key == CS.Key.Space) then
    typingUntil = 0
    return false
  end
  if key ~= typedKey or isExpired then typedKey, typingUntil = key, CS.Clock.RealTime + typingPause end
  return true
end

-- The keys that are held down, each with the function that runs when it is released. The system repeats their events, which are ignored.
local held = {}

-- When each key was last pressed, even if that didn't count.
local pressedAt = {}

-- handleKey: gets the keys that count, and may return a function that runs when the key is released
-- closesWindow: returns whether a key closes a window. Players may press such a key as fast as they like.
local function listenToKeys(handleKey, closesWindow)
  stage:On('onKeyDown'):Add(function(event)
    local key, now = event.InputEvent.Key, CS.Clock.RealTime
    if held[key] then return end
    held[key] = true
    Presses.secondsSinceSameKey, pressedAt[key] = now - (pressedAt[key] or -math.huge), now
    local belongsToText = isTyped(key)
    if belongsToText and Presses.IsTyping() then return end
    if belongsToText then CS.Keys.Take(key) end
    if belongsToText or isIgnored(not closesWindow(key) and key) then
      event:PreventDefault()
      return
    end
    lastPress, pressFrame = key, CS.Clock.Frame
    held[key] = handleKey(key) or true
  end)
  stage:On('onKeyUp'):Add(function(event)
    local release = held[event.InputEvent.Key]
    held[event.InputEvent.Key] = nil
    if type(release) == 'function' then release() end
  end)
end

local function listenToClicks()
  local function noteClick() lastPress, pressFrame, typingUntil = 'click', CS.Clock.Frame, 0 end
  local lastCounted -- the ClickCount of the previous click, if it has counted
  stage:On('onPress'):Add(function(event)
    local count = event.InputEvent.ClickCount
    local previous = lastCounted
    lastCounted = nil
    if isIgnored(count > 1 and 'click') then
      event:PreventDefault()
      return
    end
    if count < 2 then ignoredUntil.click = nil end -- a second click now repeats this one, not an earlier one
    Presses.isSecondClick = count > 1 and previous == count - 1
    if not Presses.isSecondClick then lastCounted = count end
    noteClick()
  end)
  stage:On('onTouchBegin'):Add(function(event)
    if Presses.isSecondClick then event:PreventDefault() end -- the press counts, for example to drag something, but not as a click
  end)
  stage:On('onTouchEnd'):Add(noteClick) -- most buttons act when the mouse button is released
end

function Presses.Listen(handleKey, closesWindow)
  listenToKeys(handleKey, closesWindow)
  listenToClicks()
end

return Presses
