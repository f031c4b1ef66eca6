-- Asks how many pieces of a stack the player wants.

local Window = require 'Window'
local ChooseAmount = require 'Amount'

local AmountWnd = Window.Of 'Common'
AmountWnd.modal = true

function AmountWnd:Init()
  ChooseAmount(self, function() return self.most end)
  local function accept()
    self:Close()
    self.act(self.amount)
  end
  self:OnClick('yes', accept)
  self:OnKey('Enter', accept)
  self:Child 'amount.title'.OnSubmit:Add(accept)
end

-- stack: a "title", the button's text "yes", the largest amount "most", the amount to begin with, and the function "act", which gets the
-- player's choice
function AmountWnd:Draw(stack)
  self:Child('frame').Text = stack.title
  self:Show { yes = stack.yes }
  self.most, self.act = stack.most, stack.act
  self:SetAmount(stack.amount)
  local field = self:Child 'amount.title'
  field:RequestFocus()
  field:SelectAll() -- typing then replaces the number
end

function AmountWnd:SetAmount(amount)
  self.amount = math.max(1, math.min(amount, self.most))
  self:Show { amount = { title = self.amount } }
end

return AmountWnd
