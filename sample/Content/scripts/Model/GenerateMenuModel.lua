-- The buildings at the player's home, wherever the player is. New features can depend on them.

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

-- The server sends this first when the player enters the home.
Net.Listen('Server_UnlockMapList', requestBuildings)
Net.Listen('Server_Home_Build_Rsp', requestBuildings)

function GenerateMenuModel.GetBuildingCount(structure)
  return counts[structure] or 0
end

-- The player uses a building. Workbenches open the window for crafting. At a friend's home, the player takes a little.
function GenerateMenuModel.OpenHomeBuildingWnd(unit)
  local building = CS.GameApp.Instance.UnitManager:GetUnitByObjId(unit)
  if building.Data:CanAction(CS.Com_Actions.Openhomebuilding) then uiMgr:OpenWindow('CraftWnd', true) end
  if building.Data:CanAction(CS.Com_Actions.Steal) then Net.Send('Client_Steal_Resource', { objid = unit }) end
end

return GenerateMenuModel
