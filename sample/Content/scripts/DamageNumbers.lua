-- Shows the damage of each hit above its target, behind everything else in the window.

local helper = CS.LockWndHelper.Instance

-- Seconds that a number is visible. Its animation takes as long.
local duration <const> = 0.9

return function(wnd)
  wnd:OnMessage('Server_Show_Take_Damage', function(hit)
    local number = CS.UIPackage.CreateObject('MainWnd', 'Blow')
    number:GetChild('number').Text = tostring(hit.damage)
    number.Touchable = false
    number.Pivot, number.PivotAsAnchor = CS.Vector2(0.5, 1), true
    wnd.view:AddChildAt(number, 0)
    helper:AddOne(hit.obj_id, number)
    number:GetTransition('fly'):Play()
    wnd:After(duration, function()
      helper:RemoveOne(hit.obj_id, number)
      number:Dispose()
    end)
  end)
end
