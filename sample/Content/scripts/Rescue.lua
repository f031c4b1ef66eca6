-- All players in a room are teammates: they can't attack each other, and they can help each other up. Rescue(window) shows the
-- progress above players who are down, and opens FallenWnd when the player dies.

local Show = require 'Show'
local Task = require 'Task'

local game, helper = CS.GameApp.Instance, CS.LockWndHelper.Instance

return function(wnd)
  local units, mates, fallen = game.UnitManager, game.InteractionManager.MyTeammates, game.PlayerDeathManager
  local signs = {}

  local function join(id)
    local unit = units:GetUnitByObjId(id)
    if unit and unit.IsPlayer and not mates:Contains(unit.Data.UserId) then mates:Add(unit.Data.UserId) end
  end

  local function show()
    local lying = {}
    for _, one in pairs(fallen.ShowBubbleList) do
      lying[one.ObjID] = true
      local sign = signs[one.ObjID]
      if not sign then
        sign = CS.UIPackage.CreateObject('MainWnd', 'Fallen')
        sign.Touchable = false
        sign.Pivot, sign.PivotAsAnchor = CS.Vector2(0.5, 1), true
        wnd.view:AddChildAt(sign, 0)
        helper:AddOne(one.ObjID, sign)
        signs[one.ObjID] = sign
      end
      Show.Values(sign, { help = one.LastTime > 0 and { 1 - one.fillAmount, 1 } })
    end
    for id, sign in pairs(signs) do
      if not lying[id] then
        helper:RemoveOne(id, sign)
        sign:Dispose()
        signs[id] = nil
      end
    end
  end

  mates:Clear()
  for _, unit in pairs(units.UnitLst) do join(unit.Data.UserObjId) end
  wnd:OnEvent('UnitBaseCreated', join)
  wnd:OnEvent('LevelMsg_ON_PLAYER_DIE_REBORN', function(alive)
    if not alive then uiMgr:OpenWindow('FallenWnd', true) end
  end)
  if units.Self and units.Self.IsGhost then uiMgr:OpenWindow('FallenWnd', true) end
  Task.Start(function()
    while not wnd.window.Disposed do
      if fallen.ShowBubbleList.Count > 0 or next(signs) then show() end
      Task.Wait(0)
    end
  end)
end
