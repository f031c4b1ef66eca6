-- Shows the damage of each hit above its target, and how much a skill or food heals the player, behind everything else in the window.

local helper = CS.LockWndHelper.Instance

-- Seconds that a number is visible. Its animation takes as long.
local duration <const> = 0.9

local green <const> = CS.Color(0.69, 0.73, 0.41, 1)

return function(wnd)
  local function show(unitId, text, color)
    local number = CS.UIPackage.CreateObject('MainWnd', 'Blow')
    number:GetChild('number').Text = text
    if color then number:GetChild('number').Color = color end
    number.Touchable = false
    number.Pivot, number.PivotAsAnchor = CS.Vector2(0.5, 1), true
    wnd.view:AddChildAt(number, 0)
    helper:AddOne(unitId, number)
    number:GetTransition('fly'):Play()
    wnd:After(duration, function()
      helper:RemoveOne(unitId, number)
      number:Dispose()
    end)
  end

  wnd:OnMessage('Server_Show_Take_Damage', function(hit) show(hit.obj_id, tostring(hit.damage)) end)

  local player, type = CS.GameApp.Instance.GameData.Self.PlayerSelf, CS.ValueType.PropHealthCurrent
  if not player then return end
  local id = player.Data.UserObjId
  local previous = player.Data.Prop:GetPropUint(type, 0)
  wnd:OnProperty(id, type, function(change)
    local health = change.Data:GetPropUint(type, 0)
    if health > previous + 1 then show(id, ('+%d'):format(health - previous), green) end -- single points come back by themselves
    previous = health
  end)
end
