-- Asks before something that can't be undone. Closing the window means no.

local Window = require 'Window'
local Text = require 'Text'

local QuestionWnd = Window.Of 'Common'
QuestionWnd.modal, QuestionWnd.interrupts = true, true

function QuestionWnd:Init()
  self:OnClick('no', function() self:Close() end)
  local function accept()
    self.refuse, self.askAgain = nil, nil
    self:Close()
    self.act()
  end
  self:OnClick('yes', accept)
  -- Enter doesn't accept questions from other players, because the player may be typing.
  self:OnKey('Enter', function()
    if not self.refuse then accept() end
  end)
  self:OnKey('Space', function()
    if self.acceptsSpace then accept() end
  end)
end

local function finish(self, answer)
  self.refuse, self.askAgain = nil, nil
  if answer then answer() end
end

function QuestionWnd:Close()
  finish(self, self.refuse)
  Window.Close(self)
end

-- Another question or the end of the room closes this one. That counts as a no, unless the question can be asked again.
local function interrupt(self) finish(self, self.askAgain or self.refuse) end

QuestionWnd.Disposed = interrupt

-- question: "text", the button's text "yes" and its function "act". Optional: "title", and "acceptsSpace" if nothing is lost when players
-- press Space without reading. Questions from other players have a function "refuse" for the answer no, and may have a function
-- "askAgain" for interruptions.
function QuestionWnd:Draw(question)
  interrupt(self)
  uiMgr:Interrupt() -- it may replace another question
  self:Child('frame').Text = question.title or Text 'question.title'
  self:Show { question = question.text, yes = question.yes }
  self.act, self.refuse, self.askAgain = question.act, question.refuse, question.askAgain
  self.acceptsSpace = question.acceptsSpace
end

return QuestionWnd
