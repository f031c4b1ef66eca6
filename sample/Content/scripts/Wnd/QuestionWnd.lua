-- Asks before something that can't be undone. Closing the window means no.

local Window = require 'Window'
local Text = require 'Text'

local QuestionWnd = Window.Of 'Common'
QuestionWnd.modal, QuestionWnd.interrupts = true, true

function QuestionWnd:Init()
  self:OnClick('no', function() self:Close() end)
  local function accept()
    self.refuse = nil
    self:Close()
    self.act()
  end
  self:OnClick('yes', accept)
  self:OnKey('Enter', accept)
  self:OnKey('Space', function()
    if self.acceptsSpace then accept() end
  end)
end

-- Another question or the end of the room also counts as a no.
local function refuse(self)
  local answer = self.refuse
  self.refuse = nil
  if answer then answer() end
end

function QuestionWnd:Close()
  refuse(self)
  Window.Close(self)
end

QuestionWnd.Disposed = refuse

-- question: "text", the button's text "yes" and its function "act". Optional: "title", and "acceptsSpace" if nothing is lost when players
-- press Space without reading, and the function "refuse" for the answer no.
function QuestionWnd:Draw(question)
  refuse(self)
  self:Child('frame').Text = question.title or Text 'question.title'
  self:Show { question = question.text, yes = question.yes }
  self.act, self.refuse = question.act, question.refuse
  self.acceptsSpace = question.acceptsSpace
end

return QuestionWnd
