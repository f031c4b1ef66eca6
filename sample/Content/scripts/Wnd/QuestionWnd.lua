-- Asks before something is done that can't be undone. To close it is to say no.

local Window = require 'Window'

local QuestionWnd = Window.Of 'Common'
QuestionWnd.modal = true

local moment <const> = 0.5

function QuestionWnd:Init()
  self:OnClick('no', function() self:Close() end)
  local function agree()
    self.refuse, self.later = nil, nil
    self:Close()
    self.act()
  end
  self:OnClick('yes', agree)
  -- Where somebody waits for a no, he asks: the player may just be writing something.
  self:OnKey('Enter', function()
    if not self.refuse then agree() end
  end)
end

local function put(self, answer)
  self.refuse, self.later = nil, nil
  if answer then answer() end
end

function QuestionWnd:Close()
  put(self, self.refuse)
  Window.Close(self)
end

-- Another question comes, or the room ends, and he hasn't said anything.
local function interrupt(self) put(self, self.later or self.refuse) end

QuestionWnd.Gone = interrupt

-- question: the text, what the button for it says, and what to do then; "refuse", if somebody waits for a no; "later", if it can be
-- asked again when something has come in between; a title, if the player needn't be warned
function QuestionWnd:Draw(question)
  interrupt(self)
  if question.title then self:Child('frame').Text = question.title end
  self:Show { question = question.text, yes = question.yes }
  self.act, self.refuse, self.later = question.act, question.refuse, question.later

  -- What others ask may come up where the player just clicks.
  local yes = self:Child 'yes'
  yes.Touchable = not question.refuse
  self:Every(moment, function() yes.Touchable = true end, 1)
end

return QuestionWnd
