-- The land on a map, as far as the player knows it: turns as the camera does, so that up is where the player looks.

local Land = {}

local half <const> = 1024 -- from the land's middle to its edges, as the game counts places on it

-- None before the level has one, and none in a house.
function Land.Known()
  local level = CS.GameApp.Instance.LevelManager
  return level and level.LevelType ~= CS.LevelTypeE.interior and level.WorldMap and level.WorldMap.MiniMap or nil
end

-- Degrees by which the land is turned on the screen.
function Land.Turn()
  return -Land.Known().Rotation
end

-- Degrees by which an arrow is turned that shows where the player looks. Units count theirs from the east, to the south.
function Land.Facing()
  return Land.Turn() + 90 + CS.GameApp.Instance.GameData.Self.PlayerSelf.SkinWorldDir_deg
end

-- Whether the player knows a place, in hundredths as signs have it.
function Land.IsSeen(place)
  local cell = CS.GameApp.Instance.LevelManager.WorldMap:ConvertWorldToCell(CS.Vector3(place.x / 100, 0, place.y / 100))
  return Land.Known():IsSeen(cell.x, cell.y)
end

-- Where a place on the land is seen, from the land's middle.
function Land.Seen(place, scale)
  local turn = math.rad(Land.Turn())
  local x, y = (place.X - half) * scale, (place.Y - half) * scale
  return x * math.cos(turn) - y * math.sin(turn), x * math.sin(turn) + y * math.cos(turn)
end

-- Where a place of the world lies on the land.
function Land.Of(place)
  return Land.Known():WorldPos2Mini(place)
end

-- The player's place on the land, if he stands on it.
function Land.Here()
  local player = CS.GameApp.Instance.GameData.Self.PlayerSelf
  return player and player.Alive and Land.Known():GetUnitMiniPos(player.Data.UserObjId)
end

return Land
