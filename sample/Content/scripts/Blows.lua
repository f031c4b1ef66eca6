-- What a blow takes flies up over who is hit. Blows(window) shows it behind all else in the window.

local helper = CS.LockWndHelper.Instance

-- Seconds: as long as it flies.
local life <const> = 0.9

return function(wnd)
  wnd:HearMessage('Server_Show_Take_Damage', function(blow)
    local number = CS.UIPackage.CreateObject('MainWnd', 'Blow')
    number:GetChild('number').Text = tostring(blow.damage)
    number.Touchable = false
    number.Pivot, number.PivotAsAnchor = CS.Vector2(0.5, 1), true
    wnd.view:AddChildAt(number, 0)
    helper:AddOne(blow.obj_id, number)
    number:GetTransition('fly'):Play()
    wnd:Every(life, function()
      helper:RemoveOne(blow.obj_id, number)
      number:Dispose()
    end, 1)
  end)
end
