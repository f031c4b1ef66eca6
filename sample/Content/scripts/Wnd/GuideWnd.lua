-- A text about a place where the player is for the first time.

local Window = require 'Window'
local Text = require 'Text'

local GuideWnd = Window.Of 'Task'
GuideWnd.modal, GuideWnd.interrupts = true, true

function GuideWnd:Init()
  self:OnClick('goOn', function() self:Close() end)
  for _, key in ipairs { 'Escape', 'Enter', 'Space' } do self:OnKey(key, function() self:Close() end) end
  -- place: as in the keys of the texts, such as 'cellar'
  self:OnEvent('GuideShow', function(place) self:Draw { title = Text('guide.' .. place), story = Text('guide.' .. place .. '.story') } end)
end

return GuideWnd
