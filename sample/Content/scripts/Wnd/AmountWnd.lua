-- Asks how many pieces of a stack the player wants.

local Window = require 'Window'

local AmountWnd = Window.Of 'Common'
AmountWnd.modal = true

function AmountWnd:Init()
  local field = self:Child 'amount.title'
  local function accept()
    self:SetAmount(tonumber(field.Text) or self.amount)
    self:Close()
    self.act(self.amount)
  end
  self:OnClick('amount.less', function() self:SetAmount(self.amount - 1) end)
  self:OnClick('amount.more', function() self:SetAmount(self.amount + 1) end)
  self:OnClick('amount.most', function() self:SetAmount(self.most) end)
  self:OnClick('yes', accept)
  self:OnKey('Enter', accept)
  field.OnSubmit:Add(accept)
end

-- stack: a "title", the largest amount "most", the amount to begin with, and the function "act", which gets the player's choice
function AmountWnd:Draw(stack)
  self:Child('frame').Text = stack.title
  self.most, self.act = stack.most, stack.act
  self:SetAmount(stack.amount)
end

function AmountWnd:SetAmount(amount)
  self.amount = math.max(1, math.min(amount, self.most)) // 1 | 0
  self:Show { amount = { title = self.amount } }
end

return AmountWnd
