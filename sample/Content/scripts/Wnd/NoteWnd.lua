-- Short messages of the game, one after the other. Each is visible for a shorter time while others are waiting.

local Window = require 'Window'

local NoteWnd = Window.Of 'MainWnd'

local seconds <const>, secondsWhileOthersWait <const> = 3, 1.5

local top <const>, gap <const> = 70, 4

-- Texts that only differ in their numbers replace each other: after "Twigs (3/4)", nobody needs "Twigs (2/4)" any more. Digits in the
-- name of a player don't count, such as "Mia2" or "小明2".
local function withoutNumbers(text)
  local marked = text:gsub('[\xC3-\xDF\xE4-\xED][\x80-\xBF]+%f[%d]', '%0_') -- Lua only knows the letters of English
  return (marked:gsub('%f[%w_]%d+%f[%W]', ''))
end

function NoteWnd:Init()
  self.texts = {}
  self.next = function()
    table.remove(self.texts, 1)
    if self.texts[1] then self:ShowNext() else self:Close() end
  end
  self:Every(0.25, function() self:UpdatePosition() end)
end

function NoteWnd:Shown(text)
  self.window.Touchable = false
  self:UpdatePosition() -- opening the window again has moved it to the middle
  for index, other in ipairs(self.texts) do
    if withoutNumbers(other) == withoutNumbers(text) then
      self.texts[index] = text
      if index == 1 and text ~= other then self:ShowNext() end
      return
    end
  end
  table.insert(self.texts, text)
  if #self.texts == 1 then self:ShowNext() end
end

-- Keeps the message away from the window that the player uses, and from the quick keys.
function NoteWnd:UpdatePosition()
  local topWindow, height = uiMgr:TopWindow(), self.window.Height
  local y = top
  if topWindow and topWindow.modal then
    y = math.min(topWindow.window.Y + topWindow.window.Height + gap, CS.GRoot.Instance.Height - height)
  elseif topWindow then
    y = math.max(topWindow.window.Y + topWindow:Child('frame').Y - height - gap, 0)
  end
  self.window:SetXY(self.window.X, y)
end

function NoteWnd:ShowNext()
  self:Child('text').Text = self.texts[1]
  self:After(self.texts[2] and secondsWhileOthersWait or seconds, self.next)
end

return NoteWnd
