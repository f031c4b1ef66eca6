-- Recipes, and the queue of items that the player is crafting. The servers make one item after the other, even while no window
-- shows it.

local Limit = require 'Limit'
local Net = require 'Net'
local MapView = require 'MapView'
local Notices = require 'Notices'
local Show = require 'Show'
local Text = require 'Text'
local Items = require 'Items'

local tables = CS.DBManager.Getinstance()

-- The tabs, in the order of their numbers in the tables.
local tabs <const> = { 'tools', 'food', 'wear', 'home' }

-- The server's codes for a crafted item, an object that had no room, and a recipe that needs a workbench.
local succeeded <const>, noRoom <const>, unknown <const> = 0, 1, 2

local Crafting = {
  queue = {}, -- the items to make
  since = 0, -- when the first item of the queue was started
}

local function bags() return CS.GameApp.Instance.GameData.Self.BagData end

local function nameOf(id) return tables:GetResitem_template(id).Name end

-- level: the level of the workbench that a recipe needs
local function workbench(level) return Text('goods.workbench' .. (level > 1 and level or '')) end

-- Returns a recipe's materials, how often it can be made from what the player has, and the names of missing materials.
local function describeNeeds(materials)
  local needs, maxAmount, missing = {}, math.maxinteger, {}
  for id, count in pairs(materials) do
    local item = tables:GetResitem_template(id)
    local owned = bags():FindItem(item.Name)
    local need = {
      id = item.Name, title = Text('goods.' .. item.Name), icon = item.Icon, where = Text('found.' .. item.Name),
      count = ('%d / %d'):format(owned, count), state = owned >= count and 'there' or 'missing',
    }
    table.insert(needs, need)
    maxAmount = math.min(maxAmount, owned // count)
    if owned < count then table.insert(missing, need.title) end
  end
  return needs, maxAmount, missing
end

local function describeRecipe(item, tab, materials)
  local needs, maxAmount, missing = describeNeeds(materials)
  local recipe = {
    id = item.Name, name = Text('goods.' .. item.Name), text = Items.About(item.Name), icon = item.Icon, kind = tab,
    needs = needs, maxAmount = maxAmount, state = maxAmount > 0 and 'ready' or 'missing',
  }
  if maxAmount > 0 then
    recipe.note = Text('craft.ready', maxAmount)
  elseif #missing == 1 then
    recipe.note = Text('craft.missing', missing[1])
  else
    recipe.note = Text('craft.several', #missing)
  end
  return recipe
end

-- Returns what it takes to craft something by hand or at a workbench: the materials, whether the player has all of them, and the
-- level of the workbench. Nil if it can't be crafted.
function Crafting.Needs(name)
  for _, rows in pairs(tables:GetResrecipeList().TabIdFilter) do
    for _, row in pairs(rows) do
      if nameOf(row.Id) == name then
        local needs, maxAmount = describeNeeds(row.Table)
        return needs, maxAmount > 0, row.Tech
      end
    end
  end
end

local function addHandRecipes(recipes)
  local known = CS.GameApp.Instance.GameData.RecipeData
  for tab, rows in pairs(tables:GetResrecipeList().TabIdFilter) do
    for _, row in pairs(rows) do
      local recipe = describeRecipe(tables:GetResitem_template(row.Id), tabs[tab], row.Table)
      if row.Numtogive > 1 then recipe.name = ('%s × %d'):format(recipe.name, row.Numtogive) end
      recipe.isPlaceable = row.Placer ~= ''
      recipe.place = Text('craft.seconds', row.Tech == 0 and Text 'craft.byHand' or workbench(row.Tech), math.ceil(Limit 'CraftingSeconds'))
      if not known:IsUnLocked(recipe.id) and not known:CanTempLockLight(row.Tech) then
        recipe.state, recipe.note = 'unknown', Text('craft.unknown', workbench(row.Tech))
        recipe.hint = Text(row.Tech > 1 and 'craft.upgradeFirst' or 'craft.goThere')
      end
      table.insert(recipes, recipe)
    end
  end
end

-- Where the recipes of the cookbook are made. Players have to go there, because the window can't make them.
local stations <const> = { [0] = 'craft.inPot', 'craft.atLoom', 'craft.inForge', 'craft.onRack' }

local function addCookbookRecipes(recipes)
  for _, row in pairs(tables:GetRescookbookList().dictTable) do
    -- Recipes that can also be made by hand are already in the list.
    if not tables:GetResrecipe(row.ID) then
      local materials = {}
      for id, count in row.Necessary:gmatch '{(%d+),(%d+)}' do materials[tonumber(id)] = tonumber(count) end
      local recipe = describeRecipe(tables:GetResitem_template(row.ID), row.Tab == 2 and 'home' or 'food', materials)
      local station = Text(stations[row.Tab])
      recipe.place, recipe.needsStation = Text('craft.seconds', station, row.Cooktime), true
      if recipe.state == 'ready' then recipe.note = station end
      recipe.hint = Text(row.Tab ~= 0 and 'craft.putThere' or row.Name == 'roast' and 'craft.cookAtFire' or 'craft.cookThere')
      table.insert(recipes, recipe)
    end
  end
end

function Crafting.Recipes()
  local recipes = {}
  addHandRecipes(recipes)
  addCookbookRecipes(recipes)
  return recipes
end

function Crafting.CanBeMade(name)
  for _, recipe in ipairs(Crafting.Recipes()) do
    if recipe.id == name then return true end
  end
  return false
end

-- Returns the position of a plant, rock or animal that gives a material, or nil if there is none near the player.
local function findSource(material)
  local loot = ('{%d,'):format(tables:GetResitem_templateList():GetItem(material).ID)
  for _, row in pairs(tables:GetReslootdropperList().dictTable) do
    local unit = row.SetLoot:find(loot, 1, true) and CS.TaskTraceManager.Instance:FindNearest(row.Name)
    if unit then return unit.Skin.Position end
  end
end

-- Opens the recipe of a material, or shows the nearest place to find it on the map.
local function showSource(wnd, need)
  if Crafting.CanBeMade(need.id) then return uiMgr:OpenWindow('CraftWnd', true, need.id) end
  local position = MapView.HasLand() and findSource(need.id)
  if not position then return Notices.Show(Text('craft.noneNear', need.title, need.where)) end
  wnd:Close()
  uiMgr:OpenWindow('MapWnd', true):ShowPosition(position)
end

-- Lets players click on the materials in the window's list "needs".
function Crafting.OnNeedClicked(wnd)
  wnd:OnChoose('needs', function(need) showSource(wnd, need) end)
end

function Crafting.ShowNeeds(wnd, needs)
  wnd:Fill('needs', needs, function(row, need)
    Show.Values(row, { title = need.title, icon = need.icon, where = need.where, count = need.count, state = need.state })
  end)
end

-- The queue as rows of the window. Equal items that follow each other share a row.
function Crafting.QueueRows()
  local rows, lastId = {}, nil
  for index, entry in ipairs(Crafting.queue) do
    if index == 1 then
      local seconds = Limit 'CraftingSeconds'
      local elapsed = math.min(CS.Clock.GameTime - Crafting.since, seconds)
      table.insert(rows, { icon = entry.icon, title = '', state = 'runs', progress = { elapsed, seconds } })
    elseif entry.id == lastId then
      rows[#rows].title = (tonumber(rows[#rows].title) or 1) + 1
    else
      table.insert(rows, { icon = entry.icon, title = '', state = 'waits' })
      lastId = entry.id
    end
  end
  return rows
end

local function enqueue(name)
  if not Crafting.queue[1] then Crafting.since = CS.Clock.GameTime end
  table.insert(Crafting.queue, { id = name, icon = tables:GetResitem_templateList():GetItem(name).Icon })
end

-- For objects that stand in the world, the player chooses a place first. The server remembers that a workbench was near.
function Crafting.Make(recipe, amount)
  if recipe.isPlaceable then
    if CS.GameApp.Instance.UnitManager.Self.Data.IsVisitor ~= 0 then return Notices.Show(Text 'craft.guest') end
    Net.Send('Client_PreManufacture_Req', { recipe_name = recipe.id })
    return uiMgr:OpenWindow('PlaceWnd', true, recipe.id, { prefabName = recipe.id })
  end
  for _ = 1, amount do
    enqueue(recipe.id)
    Net.Send('Client_Manufacture_Req', { recipe_name = recipe.id })
  end
end

-- The player has reached the place where they want to build an object.
CS.GameApp.Instance:AddEventListener('GenerateItem.onBuildBegin', function(event) enqueue(event.Data) end)

Net.Listen('Server_Manufacture_Rsp', function(response)
  -- The server also reports plants, which aren't in the queue.
  if Crafting.queue[1] and Crafting.queue[1].id == response.recipe_name then
    table.remove(Crafting.queue, 1)
    Crafting.since = CS.Clock.GameTime
  end
  if response.ret == unknown then
    local item = tables:GetResitem_templateList():GetItem(response.recipe_name)
    Notices.Show(Text('craft.unknown', workbench(tables:GetResrecipe(item.ID).Tech)))
  elseif response.ret ~= succeeded then
    Notices.Show(Text(response.ret == noRoom and 'craft.noRoom' or 'craft.lacking'))
  end
end)

-- The server stops crafting when the player leaves a room, even one room of a dungeon for the next.
Net.Listen('Server_Enter_Room_Rsp', function() Crafting.queue = {} end)

return Crafting
