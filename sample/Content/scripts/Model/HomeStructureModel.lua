-- Buildings that can be upgraded.

local HomeStructureModel = {}

-- structure: the building's id in the tables
function HomeStructureModel.CanLevelUp(structure)
  return CS.DBManager.Getinstance():GetReshomestructurelevel(structure).NextStructure ~= 0
end

return HomeStructureModel
