-- Short messages of the game, one after the other. Each is shorter while others wait.

local Guide = require 'Guide'
local Window = require 'Window'

local NoteWnd = Window.Of 'MainWnd'

local seconds <const>, hurried <const> = 3, 1.5

local top <const>, gap <const> = 70, 4

-- "Twigs (2/4)" is outdated as soon as there are three.
local function withoutNumbers(text) return (text:gsub('%d+', '')) end

-- The last counts, by their texts without numbers. With the last step of a quest, the game repeats all others.
local counted = {}

local function isOld(text)
  if not text:find '%(%d+/%d+%)$' then return false end
  local name = withoutNumbers(text)
  local old = counted[name] == text
  counted[name] = text
  return old
end

function NoteWnd:Init()
  self.texts = {}
  self.next = function()
    table.remove(self.texts, 1)
    if self.texts[1] then self:Read() else self:Close() end
  end
  self:Every(0.25, function() self:Place() end)
end

function NoteWnd:Shown(text)
  self.window.Touchable = false
  self:Place() -- opening it again moves it to the middle
  if isOld(text) then
    if not self.texts[1] then self:Close() end
    return
  end
  for place, other in ipairs(self.texts) do
    if withoutNumbers(other) == withoutNumbers(text) then
      self.texts[place] = text
      if place == 1 then self:Child('text').Text = text end
      return
    end
  end
  table.insert(self.texts, text)
  if #self.texts == 1 then self:Read() end
end

-- Keeps the message away from the window that the player uses, from the quick keys, and from the texts of a tutorial.
function NoteWnd:Place()
  local busy, height = uiMgr:Uppermost(), self.window.Height
  local y = math.max(top, Guide.bottom + gap)
  if busy and busy.modal then
    y = math.min(busy.window.Y + busy.window.Height + gap, CS.GRoot.Instance.Height - height)
  elseif busy then
    y = math.max(busy.window.Y + busy:Child('frame').Y - height - gap, 0)
  end
  self.window:SetXY(self.window.X, y)
end

function NoteWnd:Read()
  self:Child('text').Text = self.texts[1]
  self:Every(self.texts[2] and hurried or seconds, self.next, 1)
end

return NoteWnd
