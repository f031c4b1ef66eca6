-- All players in a room are teammates: they can't attack each other, and they can help each other up. Rescue(window) shows the
-- progress of each rescue above the fallen player, and opens FallenWnd when the player dies.

local Show = require 'Show'
local Task = require 'Task'

local game, helper = CS.GameApp.Instance, CS.LockWndHelper.Instance

return function(wnd)
  local units, teammates, deaths = game.UnitManager, game.InteractionManager.MyTeammates, game.PlayerDeathManager
  local signs = {}

  local function addTeammate(id)
    local unit = units:GetUnitByObjId(id)
    if unit and unit.IsPlayer and not teammates:Contains(unit.Data.UserId) then teammates:Add(unit.Data.UserId) end
  end

  local function showRescues()
    local downPlayers = {}
    for _, player in pairs(deaths.ShowBubbleList) do
      downPlayers[player.ObjID] = true
      local sign = signs[player.ObjID]
      if not sign then
        sign = CS.UIPackage.CreateObject('MainWnd', 'Fallen')
        sign.Touchable = player.ObjID ~= units.UserObjId
        sign.OnClick:Add(function() game.InteractionManager:ClickUnit(player.ObjID) end)
        sign.Pivot, sign.PivotAsAnchor = CS.Vector2(0.5, 1), true
        wnd.view:AddChildAt(sign, 0)
        helper:AddOne(player.ObjID, sign)
        signs[player.ObjID] = sign
      end
      Show.Values(sign, { help = player.LastTime > 0 and { 1 - player.fillAmount, 1 } })
    end
    for id, sign in pairs(signs) do
      if not downPlayers[id] then
        helper:RemoveOne(id, sign)
        sign:Dispose()
        signs[id] = nil
      end
    end
  end

  teammates:Clear()
  for _, unit in pairs(units.UnitLst) do addTeammate(unit.Data.UserObjId) end
  wnd:OnEvent('UnitBaseCreated', addTeammate)
  wnd:OnEvent('LevelMsg_ON_PLAYER_DIE_REBORN', function(alive)
    if not alive then uiMgr:OpenWindow('FallenWnd', true) end
  end)
  if units.Self and units.Self.IsGhost then uiMgr:OpenWindow('FallenWnd', true) end
  Task.Start(function()
    while not wnd.window.Disposed do
      if deaths.ShowBubbleList.Count > 0 or next(signs) then showRescues() end
      Task.Wait(0)
    end
  end)
end
