-- Lets the player type or click a number in a window's component "amount". The window's "SetAmount" limits and shows it.

return function(window, most)
  local field = window:Child 'amount.title'
  field.OnChanged:Add(function()
    local typed = tonumber(field.Text)
    if typed then window:SetAmount(typed) end
  end)
  field.OnClick:Add(function() field:SelectAll() end) -- typing then replaces the number
  window:OnEachClick('amount.less', function() window:SetAmount(window.amount - 1) end)
  window:OnEachClick('amount.more', function() window:SetAmount(window.amount + 1) end)
  window:OnClick('amount.most', function() window:SetAmount(most()) end)
end
