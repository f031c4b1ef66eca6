-- Lets the player type or click a number in a window's component "amount". The window's "SetAmount" limits and shows it.

return function(window, most)
  local field = window:Child 'amount.title'
  field.OnChanged:Add(function()
    local typed = tonumber(field.Text)
    if typed then window:SetAmount(typed) end
  end)
  field.OnClick:Add(function() field:SelectAll() end) -- typing then replaces the number
  local function choose(amount)
    window:SetAmount(amount)
    if field.HasFocus then field:SelectAll() end
  end
  window:OnEachClick('amount.less', function() choose(window.amount - 1) end)
  window:OnEachClick('amount.more', function() choose(window.amount + 1) end)
  window:OnClick('amount.most', function() choose(most()) end)
end
