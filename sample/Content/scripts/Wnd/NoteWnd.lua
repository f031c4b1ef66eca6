-- Something short to read that goes by itself; the game has many such things to say. Each has its time, a shorter one while others
-- wait.

local Guide = require 'Guide'
local Window = require 'Window'

local NoteWnd = Window.Of 'MainWnd'

local seconds <const>, hurried <const> = 3, 1.5

local top <const>, gap <const> = 70, 4

-- "Twigs (2/4)" is old as soon as there are three.
local function withoutNumbers(text) return (text:gsub('%d+', '')) end

-- What was counted last, by the texts without numbers: with the last step of a task, the game counts up all the others again.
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
  self:Place() -- whoever opens it again puts it into the middle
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

-- Never over a window in which the player does something, nor over the things at hand, which he may use beside it, nor over what he
-- is shown.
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
