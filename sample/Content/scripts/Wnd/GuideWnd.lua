-- A text about a place where the player is for the first time. Players read it while they go on playing.

local Guide = require 'Guide'
local Presses = require 'Presses'
local Window = require 'Window'
local Text = require 'Text'

local GuideWnd = Window.Of 'Task'

-- How many seconds the text is in view.
local readingTime <const> = 8

-- The distance from the lower edge of the screen. The bar of slow skills is below the text.
local bottom <const> = 148

function GuideWnd:Init()
  self.window.Touchable = false
  local function close() self:Close() end
  self.window.OnClick:Add(close)
  -- place: as in the keys of the texts, such as 'cellar'
  self:OnEvent('GuideShow', function(place)
    local root = CS.GRoot.Instance
    root:SetChildIndex(self.window, 1) -- behind all windows but the main one
    self.window:SetXY(self.window.X, root.Height - self.window.Height - bottom)
    self:Draw { title = Text('guide.' .. place), story = Text('guide.' .. place .. '.story') }
  end)
  -- The text waits while the player reads or uses something else.
  local secondsLeft, secondsVisible = readingTime, 0
  self:Every(0, function()
    local main = uiMgr.open.MainWnd
    local isFree = not (uiMgr:TopWindow() or Guide.IsShowing() or CS.GRoot.Instance.HasAnyPopup or main and not main.window.Visible)
    self.window.Alpha = isFree and 1 or 0
    secondsVisible = isFree and secondsVisible + CS.Clock.FrameTime or 0
    self.window.Touchable = secondsVisible >= Presses.reactionTime -- before, presses are for what is behind the text
    self:OnKey('Escape', self.window.Touchable and close or nil)
    if isFree then secondsLeft = secondsLeft - CS.Clock.FrameTime end
    if secondsLeft <= 0 then close() end
  end)
end

return GuideWnd
