-- What stands on the player's land, as far as it can be seen. New features may wait for it.

local GenerateMenuModel = {}

function GenerateMenuModel.GetBuildingCount(structure)
  local count = 0
  for _, unit in pairs(CS.GameApp.Instance.UnitManager.UnitLst) do
    if unit.Data and unit.Data.Prefab == structure then count = count + 1 end
  end
  return count
end

return GenerateMenuModel
