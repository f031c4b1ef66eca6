-- Asks before something is done that can't be undone. To close it is to say no.

local Window = require 'Window'

local QuestionWnd = Window.Of 'Common'
QuestionWnd.modal = true

function QuestionWnd:Init()
  self:OnClick('no', function() self:Close() end)
  self:OnClick('yes', function()
    self:Close()
    self.act()
  end)
end

-- question: the text, what the button for it says, and what to do then; a title, if the player needn't be warned
function QuestionWnd:Draw(question)
  if question.title then self:Child('frame').Text = question.title end
  self:Show { question = question.text, yes = question.yes }
  self.act = question.act
end

return QuestionWnd
