-- The map of the land as far as the player knows it. It turns with the camera, so that up is where the camera looks.

local MapView = {}

local halfSize <const> = 1024 -- from the middle of the map to its edges, in the game's units for maps

-- The current map. Nil in houses, and before the level is loaded.
function MapView.Current()
  local level = CS.GameApp.Instance.LevelManager
  return level and level.LevelType ~= CS.LevelTypeE.interior and level.WorldMap and level.WorldMap.MiniMap or nil
end

-- Whether there is a map of the land. Dungeons only have a small map of their rooms, and the land may still be loading.
function MapView.HasLand()
  local map = MapView.Current()
  return map ~= nil and map.Side > 0
end

-- The map's rotation in degrees.
function MapView.Rotation()
  return -MapView.Current().Rotation
end

-- The rotation of an arrow that shows where the player is facing, in degrees. The arrow's image points up, but units with a direction
-- of 0 face east.
function MapView.PlayerDirection()
  return MapView.Rotation() + 90 + CS.GameApp.Instance.GameData.Self.PlayerSelf.SkinWorldDir_deg
end

-- Whether the player has seen a place. position: in hundredths of a unit, like the positions of signs
function MapView.IsExplored(position)
  local cell = CS.GameApp.Instance.LevelManager.WorldMap:ConvertWorldToCell(CS.Vector3(position.x / 100, 0, position.y / 100))
  return MapView.Current():IsSeen(cell.x, cell.y)
end

-- Converts a position on the map to x and y on the screen, relative to the middle of the map.
function MapView.ToScreen(position, scale)
  local turn = math.rad(MapView.Rotation())
  local x, y = (position.X - halfSize) * scale, (position.Y - halfSize) * scale
  return x * math.cos(turn) - y * math.sin(turn), x * math.sin(turn) + y * math.cos(turn)
end

-- Converts a position in the world to a position on the map.
function MapView.FromWorld(position)
  return MapView.Current():WorldPos2Mini(position)
end

-- The player's position on the map. Nil if there is no player, or if their unit is gone.
function MapView.PlayerPosition()
  local player = CS.GameApp.Instance.GameData.Self.PlayerSelf
  if player and player.Alive then return MapView.Current():GetUnitMiniPos(player.Data.UserObjId) end
end

return MapView
