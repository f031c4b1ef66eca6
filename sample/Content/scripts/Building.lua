-- What can be built at home, and the requests to the server, which decides. What was taken back waits in a store and costs nothing.

local Net = require 'Net'
local Text = require 'Text'

local tables = CS.DBManager.Getinstance()

-- The tabs as the tables count them.
local kinds <const> = { 'houses', 'walls', 'floors', 'things', 'plants' }

local Building = {
  store = {}, -- by number of a piece: how many wait
}

Net.Hear('Server_Home_Building_Bag', function(bag)
  Building.store = {}
  for _, stored in ipairs(bag.allitems) do Building.store[stored.building_id] = stored.num end
end)

-- The materials of a piece as pictures with how many it takes, and the first one that is missing.
function Building.Cost(material)
  local bags, cost, missing = CS.GameApp.Instance.GameData.Self.BagData, '', nil
  for id, count in material:gmatch '(%d+),(%d+)' do
    local good = tables:GetResitem_template(math.tointeger(id))
    cost = cost .. ('<img src="ui://Resources/%s" width="18" height="18"/>%s '):format(good.Icon, count)
    if bags:FindItem(good.Name) < math.tointeger(count) then missing = missing or Text('goods.' .. good.Name) end
  end
  return cost, missing
end

-- All pieces by their kinds, as the window shows them.
function Building.Pieces()
  local ids, pieces = {}, {}
  for id in pairs(tables:GetReshomestructureList().dictTable) do table.insert(ids, id) end
  table.sort(ids)
  for _, kind in ipairs(kinds) do pieces[kind] = {} end
  for _, id in ipairs(ids) do
    local row, look = tables:GetReshomestructure(id), tables:GetReshomestructure_global(id)
    local stored = Building.store[id]
    local cost, missing = Building.Cost(row.Material)
    table.insert(pieces[kinds[look.Tab]], {
      id = id, prefab = row.Structurename, build = look.Build, space = row.MinSpacing, inLine = kinds[look.Tab] == 'walls',
      floor = kinds[look.Tab] == 'floors',
      title = Text('goods.' .. row.Structurename), icon = 'ui://Build/' .. look.Listpicture,
      cost = stored and Text('build.stored', stored) or cost, missing = not stored and missing or nil,
      state = (stored or not missing) and 'ready' or 'missing',
    })
  end
  return pieces
end

-- Places travel in hundredths.
local function placeOf(info)
  return { x = math.floor(info.buildPos.X * 100 + 0.5), z = math.floor(info.buildPos.Z * 100 + 0.5), dir = info.rotation }
end

-- info: how the piece hangs at the pointer
function Building.SetUp(piece, info)
  local wish = placeOf(info)
  wish.building_id = piece.id
  Net.Send('Client_Home_Build_Req', { [Building.store[piece.id] and 'place' or 'build'] = { wish } })
end

function Building.Move(unit, info)
  local wish = placeOf(info)
  wish.obj_id = unit
  Net.Send('Client_Home_Build_Req', { move = { wish } })
end

-- tile: closed land beside the player's own
function Building.OpenLand(tile)
  Net.Send('Client_HomeMap_Unlock', { mapidx = tile.Index })
end

function Building.TakeBack(unit)
  Net.Send('Client_Home_Build_Req', { recycle = { { obj_id = unit } } })
end

return Building
