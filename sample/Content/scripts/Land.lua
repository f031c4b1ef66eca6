-- The map of the land as far as the player knows it. It turns with the camera, so that up is where the camera looks.

local Land = {}

local half <const> = 1024 -- from the middle of the map to its edges, in the game's units for maps

-- The current map. Nil in houses, and before the level is loaded.
function Land.Known()
  local level = CS.GameApp.Instance.LevelManager
  return level and level.LevelType ~= CS.LevelTypeE.interior and level.WorldMap and level.WorldMap.MiniMap or nil
end

-- The map's rotation in degrees.
function Land.Turn()
  return -Land.Known().Rotation
end

-- The rotation of an arrow that shows where the player is facing, in degrees. Units count theirs clockwise from the east.
function Land.Facing()
  return Land.Turn() + 90 + CS.GameApp.Instance.GameData.Self.PlayerSelf.SkinWorldDir_deg
end

-- Whether the player has seen a place. Its position is in hundredths, as signs have it.
function Land.IsSeen(place)
  local cell = CS.GameApp.Instance.LevelManager.WorldMap:ConvertWorldToCell(CS.Vector3(place.x / 100, 0, place.y / 100))
  return Land.Known():IsSeen(cell.x, cell.y)
end

-- The distance of a place from the middle of the map on the screen.
function Land.Seen(place, scale)
  local turn = math.rad(Land.Turn())
  local x, y = (place.X - half) * scale, (place.Y - half) * scale
  return x * math.cos(turn) - y * math.sin(turn), x * math.sin(turn) + y * math.cos(turn)
end

-- Converts a position in the world to one on the map.
function Land.Of(place)
  return Land.Known():WorldPos2Mini(place)
end

-- The player's position on the map. Nil if there is no player.
function Land.Here()
  local player = CS.GameApp.Instance.GameData.Self.PlayerSelf
  return player and player.Alive and Land.Known():GetUnitMiniPos(player.Data.UserObjId)
end

return Land
