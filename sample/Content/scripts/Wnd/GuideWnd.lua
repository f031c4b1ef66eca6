-- A text about a place where the player is for the first time. It interrupts nothing and uses no keys.

local AtEdge = require 'AtEdge'
local Window = require 'Window'
local Text = require 'Text'

local GuideWnd = Window.Of 'Task'

-- In seconds.
local readingTime <const> = 20

function GuideWnd:Init()
  self:OnClick('goOn', function() self:Close() end)
  -- place: as in the keys of the texts, such as 'cellar'
  self:OnEvent('GuideShow', function(place)
    AtEdge(self.window)
    self:Draw { title = Text('guide.' .. place), story = Text('guide.' .. place .. '.story') }
    self:After(readingTime, function() self:Close() end)
  end)
end

return GuideWnd
