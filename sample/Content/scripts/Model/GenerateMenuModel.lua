-- Counts the buildings at the player's home. The counts stay available elsewhere, because some features need certain buildings.

local Net = require 'Net'

local GenerateMenuModel = {}

local counts = {}

Net.Listen('Server_EnterGame_res', function() counts = {} end)

-- Buildings at a friend's home don't count.
local function requestBuildings()
  if CS.GameApp.Instance.GameData.CurLevelData.IsMyRoom then Net.Send 'Client_Get_AllHomebuildingId_Req' end
end

Net.Listen('Server_AllHomebuildingId_Rsp', function(response)
  counts = {}
  for _, building in ipairs(response.allHomebuilding) do counts[building.name] = (counts[building.name] or 0) + 1 end
  CS.GameApp.Instance:DispatchEvent 'System_unLock_Module_Check'
end)

-- The server sends this message when the player enters a home.
Net.Listen('Server_UnlockMapList', requestBuildings)
Net.Listen('Server_Home_Build_Rsp', requestBuildings)
Net.Listen('Server_Change_Home_Layout_Rsp', requestBuildings)

function GenerateMenuModel.GetBuildingCount(structure)
  return counts[structure] or 0
end

-- Called when the player uses a building: opens the crafting window of a workbench, or steals a little from a friend's harvest.
function GenerateMenuModel.OpenHomeBuildingWnd(unit)
  local building = CS.GameApp.Instance.UnitManager:GetUnitByObjId(unit)
  if building.Data:CanAction(CS.Com_Actions.Openhomebuilding) then uiMgr:OpenWindow('CraftWnd', true) end
  if building.Data:CanAction(CS.Com_Actions.Steal) then Net.Send('Client_Steal_Resource', { objid = unit }) end
end

return GenerateMenuModel
