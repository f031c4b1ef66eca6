-- What stands at home and could be better.

local HomeStructureModel = {}

-- structure: the number of its row. What it takes is told to whoever wants it.
function HomeStructureModel.CanLevelUp(structure)
  return CS.DBManager.Getinstance():GetReshomestructurelevel(structure).NextStructure ~= 0
end

return HomeStructureModel
