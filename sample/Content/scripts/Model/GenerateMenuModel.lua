-- What stands on the player's land, wherever he is himself. New features may wait for it.

local Net = require 'Net'

local GenerateMenuModel = {}

local counts = {}

-- Another role may have no land yet.
Net.Hear('Server_EnterGame_res', function() counts = {} end)

-- What stands at a friend's is his.
local function ask()
  if CS.GameApp.Instance.GameData.CurLevelData.IsMyRoom then Net.Send 'Client_Get_AllHomebuildingId_Req' end
end

Net.Hear('Server_AllHomebuildingId_Rsp', function(answer)
  counts = {}
  for _, building in ipairs(answer.allHomebuilding) do counts[building.name] = (counts[building.name] or 0) + 1 end
  CS.GameApp.Instance:DispatchEvent 'System_unLock_Module_Check'
end)

-- The server tells of land only there, and first of all.
Net.Hear('Server_UnlockMapList', ask)
Net.Hear('Server_Home_Build_Rsp', ask)

function GenerateMenuModel.GetBuildingCount(structure)
  return counts[structure] or 0
end

-- The player uses something at home. What helps to make things has a window of its own; at a friend's he takes a little.
function GenerateMenuModel.OpenHomeBuildingWnd(unit)
  local building = CS.GameApp.Instance.UnitManager:GetUnitByObjId(unit)
  if building.Data:CanAction(CS.Com_Actions.Openhomebuilding) then uiMgr:OpenWindow('CraftWnd', true) end
  if building.Data:CanAction(CS.Com_Actions.Steal) then Net.Send('Client_Steal_Resource', { objid = unit }) end
end

return GenerateMenuModel
