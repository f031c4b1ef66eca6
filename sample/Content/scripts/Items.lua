-- The player's items: how windows show them, and requests to the server. The client never moves an item itself; the server
-- reports what has changed.
--
-- A "place" is a slot of a bag: a table with the number of the bag and the index of the slot. If the slot contains an item, the
-- table also has the item's id and name, and the values for Show.Item.

local Limit = require 'Limit'
local Net = require 'Net'
local Notices = require 'Notices'
local Show = require 'Show'
local Text = require 'Text'

local tables = CS.DBManager.Getinstance()

local Items = {
  -- The server's numbers for bags. "chest" is the container that the player has opened.
  bag = 1, worn = 3, extra = 4, chest = 5,
}

-- The types of boxes in the tables: with random contents, or with contents that the player chooses.
local randomBox <const>, choiceBox <const> = 2, 3

-- The server's code for opening a box.
local openBox <const> = 1

-- Below this percentage, food is no longer fresh.
local freshLimit <const> = 40

-- The slots for worn items.
Items.weapon, Items.armor, Items.hat, Items.backpack = 1, 2, 3, 4

-- Calls back when the player's items change, once for all changes in a frame.
function Items.OnChange(window, callback)
  for _, message in ipairs { 'Server_All_Bag_Ntf', 'Server_Update_BagList' } do
    window:OnMessage(message, function() window:After(0, callback) end)
  end
end

local function freshnessOf(item)
  if item.FreshSpeed == 0 or item.Fresh >= freshLimit then return 'plain' end
  return item.Fresh > 0 and 'stale' or 'spoiled'
end

-- The number of items; for bows, that of the remaining arrows.
local function countOf(item)
  local weapon = tables:GetResweaponList():GetWeapon(item.Prefab)
  if weapon and weapon.Projectile == 1 then
    return CS.GameApp.Instance.GameData.Self.BagData:FindItem 'arrow'
  end
  return item.Num > 1 and item.Num or nil
end

local function describeItem(place, item)
  local template = tables:GetResitem_templateList():GetItem(item.Prefab)
  place.id, place.name, place.amount = item.ItemObjId, item.Prefab, item.Num
  place.kind, place.order = template and template.Tag, template and template.ID or 0
  place.icon, place.count = item.IconName, countOf(item)
  place.wear = item.IsUseLeft and { item.UseLeft, 100 } or nil
  place.state = freshnessOf(item)
  place.isEquippable = item.EquipSlot > 0
  place.isEdible = item.Actions:CanAction(CS.Com_Actions.Eat)
  place.isPlant = template ~= nil and template.Crop ~= 0
end

-- Returns all slots of a bag, filled or not. number: the server's number of the bag
function Items.In(inventory, number)
  local places = {}
  for index = 1, inventory.MaxSize do places[index] = { bag = number, index = index } end
  for _, item in pairs(inventory.ItemLst) do describeItem(places[item.Index], item) end
  return places
end

-- Returns the slots of the player's bag and, if they wear one, of the backpack.
function Items.Own()
  local bags = CS.GameApp.Instance.GameData.Self.BagData
  local places = Items.In(bags:GetInventory(CS.bag_type.Inventorybag), Items.bag)
  for _, place in ipairs(Items.In(bags:GetInventory(CS.bag_type.Extrabag), Items.extra)) do table.insert(places, place) end
  return places
end

local wornSlots <const> = {
  [Items.weapon] = 'bag.weapon', [Items.armor] = 'bag.armor', [Items.hat] = 'bag.hat', [Items.backpack] = 'bag.backpack',
}

function Items.Worn()
  local places = Items.In(CS.GameApp.Instance.GameData.Self.BagData:GetInventory(CS.bag_type.Equipbag), Items.worn)
  for index, place in ipairs(places) do place.purpose = wornSlots[index] end
  return places
end

-- Coins belong to the account. Nil if the account has never had any.
function Items.Coins()
  local coins = CS.GameApp.Instance.GameData.Self.BagData:GetGlobalItemByPrefabName 'coin'
  return coins and coins.Num
end

-- Asks the server how many coins the player can have. "Server_Item_Limit_Rsp" contains the response.
function Items.RequestCoinLimit()
  local coins = CS.GameApp.Instance.GameData.Self.BagData:GetGlobalItemByPrefabName 'coin'
  if coins then Net.Send('Client_Item_Limit_Req', { obj_id = coins.ItemObjId, globalitem_id = coins.GlobalItemID }) end
end

-- Returns the player's boxes, with the same values as items in a bag. Instead of a slot, each has an id for opening it: "box".
function Items.Boxes()
  local bags, boxes = CS.GameApp.Instance.GameData.Self.BagData, {}
  for _, kind in ipairs { randomBox, choiceBox } do
    for _, item in pairs(bags:GetGlobalItemsByType(kind)) do
      local box = { box = item.GlobalItemID, hasChoice = kind == choiceBox }
      describeItem(box, item)
      table.insert(boxes, box)
    end
  end
  return boxes
end

-- "Pots" are all containers that make something of their contents. Each has an image, and either the tab of its recipes in the
-- cookbook or its only dish.
local pots <const> = {
  pot = { icon = 'pot', tab = 0, isForFood = true }, loom = { icon = 'thread', tab = 1 }, forge = { icon = 'hammer', tab = 2 },
  drying_rack = { icon = 'raw-meat', tab = 3 }, campfire = { icon = 'roast', dish = 'roast', isForFood = true },
}

-- Lists the recipes with materials and time.
local function listRecipes(pot)
  local lines = {}
  for _, row in pairs(tables:GetRescookbookList().dictTable) do
    if row.Name == pot.dish or row.Tab == pot.tab then
      local materials = row.Necessary:gsub('{(%d+),(%d+)},?', function(item, count)
        return ('<img src="ui://Resources/%s" width="22" height="22"/>%s '):format(tables:GetResitem_template(tonumber(item)).Icon, count)
      end)
      table.insert(lines, materials .. ' ' .. Text('bag.potWorks', Text('goods.' .. row.Name), row.Cooktime))
    end
  end
  table.sort(lines)
  return Text 'bag.recipes' .. '\n' .. table.concat(lines, '\n')
end

-- Returns the container that the player has opened. unit: its id
function Items.Chest(unit)
  local data = CS.GameApp.Instance.UnitManager:GetUnitByObjId(unit).Data
  local things = Items.In(data.BagContainer:GetContainer(), Items.chest)
  local pot, isTreasure = pots[data.Prefab], data.Prefab == 'prize' -- everybody finds their own items in it
  return {
    icon = pot and pot.icon or 'ui://Bag/thing-chest', name = isTreasure and Text 'bag.share' or Text(data.Name),
    places = ('%d / %d'):format(Items.Count(things), #things), things = things, isPot = pot ~= nil, isForFood = pot and pot.isForFood, dishes = pot and listRecipes(pot),
    isTakeOnly = isTreasure, isMailbox = data.Prefab == 'bitten_mailbox',
  }
end

function Items.Count(places)
  local count = 0
  for _, place in ipairs(places) do
    if place.id then count = count + 1 end
  end
  return count
end

-- Requests to the server.

-- Moves an item between the bag and the open container. If no container is open, the player puts the item on or takes it off.
function Items.MoveOrEquip(place)
  Net.Send('Client_Click_Change_Item_Req', { item_obj_id = place.id })
end

-- Puts an item on, even while a container is open.
local function putOn(place)
  local game = CS.GameApp.Instance
  local item = game.GameData.Self.BagData:GetInventoryItem(place.id)
  if item then game.InteractionManager:PutOn(item) end
end

function Items.CloseContainer(unit)
  Net.Send('Client_Play_Action_Req', {
    target_obj_id = unit, action_type = CS.Com_Actions.Rummage, flag = CS.action_common_flag.ContainerClOse,
  })
end

function Items.Cook(pot)
  Net.Send('Client_Add_Ingredients_Req', { pot_id = pot })
end

Net.Listen('Server_Add_Ingredients_Rsp', function(response)
  if response.recipe_id == 0 then Notices.Show(Text 'bag.potNothing') end
end)

-- Returns how many seconds a pot still needs for its contents. 0 if it is idle.
function Items.RemainingCookingTime(pot)
  local unit = CS.GameApp.Instance.UnitManager:GetUnitByObjId(pot)
  return unit and unit.Data.Prop:GetPropUint(CS.ValueType.PropSullbeckCookCurrent, 0) or 0
end

-- Mails everything in the open mailbox.
function Items.Mail(places)
  local list = {}
  for _, place in ipairs(places) do
    if place.id then table.insert(list, { type = place.bag, slot = place.index, num = place.amount }) end
  end
  if list[1] then Net.Send('Client_Roguelike_Mail', { list = list }) end
end

-- Calls back with a number of pieces that the player has chosen, or at once if there is only one. yes: the text of the button
local function chooseAmount(place, yes, act)
  if place.amount == 1 then return act(1) end
  uiMgr:OpenWindow('AmountWnd', true, {
    title = Text('goods.' .. place.name), yes = Text(yes), most = place.amount, amount = place.amount, act = act,
  })
end

function Items.Drop(place)
  chooseAmount(place, 'bag.drop', function(count)
    local feet = CS.GameApp.Instance.GameData.Self.PlayerSelf.Skin.Position
    Net.Send('Client_Play_Action_Req', {
      cond_item_obj_id = place.id, action_type = CS.Com_Actions.Drop, extra = count,
      pos = { x = math.floor(feet.X * 100), z = math.floor(feet.Z * 100) },
    })
  end)
end

function Items.Eat(place)
  local self = CS.GameApp.Instance.GameData.Self
  local food = self.BagData:GetInventoryItem(place.id)
  if food then self.PlayerSelf:DoBagAction(food, CS.Com_Actions.Eat) end
end

-- Moves some pieces of a stack to a free slot.
function Items.Split(place)
  uiMgr:OpenWindow('AmountWnd', true, {
    title = Text('goods.' .. place.name), yes = Text 'bag.split', most = place.amount - 1, amount = place.amount // 2,
    act = function(count) Net.Send('Client_Item_Split_Req', { type = place.bag, index = place.index, num = count }) end,
  })
end

function Items.Plant(place)
  local plant = tables:GetReshomestructure(tables:GetResitem_templateList():GetItem(place.name).Crop)
  uiMgr:CloseWindow('BagWnd', true, false)
  uiMgr:OpenWindow('PlaceWnd', true, plant.Structurename, { itemObjId = place.id })
end

function Items.Open(place)
  if place.hasChoice then
    uiMgr:OpenWindow('ChoiceWnd', true, place.box)
  else
    Net.Send('Client_Global_Item_Operate_Req', { obj_id = place.id, globalitem_id = place.box, opcode = openBox, count = 1 })
  end
end

-- Shows at once what the player has just taken, above all windows. Queued events could wait until the player closes the bag.
-- counts: the amount of each item, by its id
function Items.ShowReceived(counts)
  uiMgr:OpenWindow('GetItemWnd', true)
  CS.GameApp.Instance:DispatchEvent('OnGetCommonItemReward', counts)
end

Net.Listen('Server_Global_Item_Operate_Rsp', function(response)
  local counts = {}
  for _, item in ipairs(response.is_box_infos) do counts[item.globaitem_id] = item.count end
  if next(counts) then Items.ShowReceived(counts) end
end)

-- Returns the action that one item can perform on another item, such as mending clothes with thread. Nil if there is none.
local function actionOn(from, to)
  local self = CS.GameApp.Instance.GameData.Self
  local tool, other = self.BagData:GetInventoryItem(from.id), to.id and self.BagData:GetInventoryItem(to.id)
  for _, action in pairs(other and other.BeActions or {}) do
    if tool and tool.Actions:CanAction(action) then return action end
  end
end

-- Moves an item to another slot. If the other slot isn't empty, the item is used on the item there, added to its stack, or swapped
-- with it.
function Items.Move(from, to)
  if from.id == to.id then return end
  local action = actionOn(from, to)
  if action then return CS.GameApp.Instance.GameData.Self.PlayerSelf:DoCanBeBagAction(from.id, to.id, action) end
  if from.name == to.name and not from.isEquippable then
    Net.Send('Client_Item_Merge_Req', { item_obj_id = from.id, merge_item_obj_id = to.id })
    return
  end
  Net.Send('Client_Item_Swap_Pos_Req', { swap_info = { {
    front_type = from.bag, index_front = from.index, objid_front = from.id,
    after_type = to.bag, index_after = to.index, objid_after = to.id,
  } } })
end

-- Sorts items by kind and removes gaps.
function Items.Sort(places)
  local sorted, indexes, swaps = {}, {}, {}
  for index, place in ipairs(places) do
    if place.id then
      table.insert(sorted, place)
      indexes[place.id] = index
    end
  end
  table.sort(sorted, function(a, b)
    if a.order ~= b.order then return a.order < b.order end
    return indexes[a.id] < indexes[b.id]
  end)
  local ids = {}
  for id, index in pairs(indexes) do ids[index] = id end
  for index, place in ipairs(sorted) do
    local from, other = indexes[place.id], ids[index]
    if from ~= index then
      table.insert(swaps, {
        front_type = places[from].bag, index_front = places[from].index, objid_front = place.id,
        after_type = places[index].bag, index_after = places[index].index, objid_after = other,
      })
      ids[from], ids[index] = other, place.id
      indexes[place.id] = index
      if other then indexes[other] = from end
    end
  end
  if swaps[1] then Net.Send('Client_Item_Swap_Pos_Req', { swap_info = swaps }) end
end

-- Items that are dropped on a unit are given to it; elsewhere, they land on the ground.
local stage = CS.Stage.Instance
stage:On('onDrop'):Add(function(event)
  if stage.PointerOnUI then return end
  local drag, at = CS.ClientLua_DragItemReqInfoMsg(), event.InputEvent
  drag.itemObjectId, drag.targetScreenPos = event.Data.id, CS.Vector2(at.X, CS.Screen.Height - at.Y)
  CS.GameApp.Instance:DispatchEvent('LevelMsg_DragItemOnScene', drag)
end)

local function canBePlanted(place)
  local game = CS.GameApp.Instance
  return place.isPlant and game.LevelManager and game.LevelManager.LevelType == CS.LevelTypeE.home
    and game.GameData.CurLevelData.IsMyRoom
end

-- Returns the usual action for an item: the text of its button, and the function. Nil for plain materials.
function Items.UsualAction(place, chest)
  if place.box then return 'bag.open', Items.Open end
  if place.bag == Items.chest then return 'bag.take', Items.MoveOrEquip end
  if chest and not chest.isTakeOnly then return 'bag.put', Items.MoveOrEquip end
  if place.isEdible then return place.name == 'potion' and 'bag.drink' or 'bag.eat', Items.Eat end
  if place.isEquippable then
    if place.bag == Items.worn then return 'bag.takeOff', Items.MoveOrEquip end
    return 'bag.putOn', putOn
  end
  if canBePlanted(place) then return 'bag.plant', Items.Plant end
end

-- target: the unit to act on; by default, the nearest one that offers the action
local function actOnObject(place, action, amount, target)
  local self = CS.GameApp.Instance.GameData.Self
  local item = self.BagData:GetInventoryItem(place.id)
  if item then self.PlayerSelf:DoBagAction(item, action, amount or 0, target) end
end

-- Returns the function that gives an item to another player, who may leave before this player has chosen the item or the amount. In a
-- dungeon, both may also be in the next room by then.
local function giveTo(target, place)
  local id, name = target.Data.UserId, target.Data.Name
  local function act(count)
    local receiver = CS.GameApp.Instance.UnitManager:GetUnitByUserId(id)
    if not receiver then return Notices.Show(Text('home.left', name)) end
    actOnObject(place, CS.Com_Actions.Givealltoplayer, count, receiver)
  end
  return function() chooseAmount(place, 'friends.give', act) end
end

-- Returns an action for Window:Menu for each item that the player can give to a unit.
function Items.Gifts(unit)
  local gifts, action = {}, CS.Com_Actions.Givealltoplayer
  if not unit.Data:CanAction(action) then return gifts end
  for _, place in ipairs(Items.Own()) do
    local item = place.id and CS.GameApp.Instance.GameData.Self.BagData:GetInventoryItem(place.id)
    if item and item.Actions:CanAction(action) then
      table.insert(gifts, {
        title = Text('goods.' .. place.name), key = place.amount > 1 and place.amount, act = giveTo(unit, place),
      })
    end
  end
  return gifts
end

-- Adds actions on other objects and players, if one is in sight. The player walks there.
local function addObjectActions(place, addAction)
  local game = CS.GameApp.Instance
  local item = game.GameData.Self.BagData:GetInventoryItem(place.id)
  for _, action in pairs(item and item.Actions:GetDymaticActionLst() or {}) do
    local target = game.InteractionManager:NearestActUnit(action)
    if target then
      local isGift = action == CS.Com_Actions.Givealltoplayer
      addAction(
        tables:GetResactionbutton(action).ButtonNameID,
        isGift and giveTo(target, place) or function() actOnObject(place, action) end)
    end
  end
end

-- Returns the actions for Window:Menu, the most usual first.
function Items.Actions(place, chest)
  local actions = {}
  local function addAction(text, run)
    if text then table.insert(actions, { title = Text(text), act = function() run(place) end }) end
  end
  addAction(Items.UsualAction(place, chest))
  if place.box then return actions end
  addObjectActions(place, addAction)
  if place.isEquippable and place.bag ~= Items.chest then
    addAction('bag.improve', function() uiMgr:OpenWindow('EquipWnd', true, place) end)
  end
  if place.amount > 1 then addAction('bag.split', Items.Split) end
  addAction('bag.drop', Items.Drop)
  return actions
end

-- How items are shown.

-- The colours for good and bad effects, on each background.
local onPaper <const>, onWood <const> = { '#566327', '#9c3f30' }, { '#b0b968', '#e5825a' }

local function formatEffect(colors, text, value, format)
  return value ~= 0 and ('[color=%s]%s ' .. (format or '%+d') .. '[/color]'):format(colors[value > 0 and 1 or 2], Text(text), value) or nil
end

-- Returns the name of an item. id: its id in the tables
function Items.Name(id)
  return Text('goods.' .. tables:GetResitem_template(id).Name)
end

-- Returns the description of an item and its effects.
-- colors: by default, for text on paper
-- gear: the properties of an item that may be upgraded, as the server sends them; by default, those of a new item
function Items.About(name, colors, gear)
  local lines = { Text('about.' .. name) }
  local tips = tables:GetResitem_tipsList():GetTipsByPrefab(name)
  if tips then
    local effects, weapon, armor = {}, gear and gear.weapon, gear and gear.armor
    local function addEffect(...) table.insert(effects, formatEffect(colors or onPaper, ...)) end
    addEffect('bag.hunger', tips.FoodHungry)
    addEffect('bag.health', tips.FoodHealth)
    addEffect('bag.mind', tips.FoodSanity)
    addEffect('equip.damage', weapon and weapon.attack_value or tips.EquipDamage, '%d')
    addEffect('equip.guard', armor and armor.defense_absorb or tips.EquipAbsorb, '%d %%')
    if name == 'backpack' then addEffect('bag.slots', Limit 'BackpackSlots') end
    if effects[1] then table.insert(lines, table.concat(effects, '  ')) end
  end
  return table.concat(lines, '\n')
end

-- The open tip, and the item that it describes.
local tip, tipPlace

local function hideTip()
  if tip then tip:Dispose() end
  tip = nil
end

-- gear: see Items.About
local function drawTip(gear)
  Show.Values(tip, { title = Text('goods.' .. tipPlace.name), text = Items.About(tipPlace.name, onWood, gear) })
end

Net.Listen('Server_Equip_Property_Update', function(response)
  local gear = response.property[1]
  if tip and gear and gear.obj_id == tipPlace.id then drawTip(gear) end
end)

local function showTip(slot, place)
  hideTip()
  local root = CS.GRoot.Instance
  if root.HasAnyPopup then return end -- it would cover the menu
  tip = CS.UIPackage.CreateObject('Common', 'ItemTip')
  tip.Touchable, tipPlace = false, place
  drawTip()
  if place.isEquippable then Net.Send('Client_Equip_Property_Update_Req', { obj_ids = { place.id } }) end
  root:AddChild(tip)
  local corner = root:GlobalToLocal(slot:LocalToGlobal(CS.Vector2(0, 0)))
  local x = math.max(0, math.min(corner.X + (slot.Width - tip.Width) / 2, root.Width - tip.Width))
  tip:SetXY(x, corner.Y > tip.Height + 8 and corner.Y - tip.Height - 8 or corner.Y + slot.Height + 8)
end

-- Shows an item in a slot, and lets players drag items from and to it.
-- drop: handles items that are dropped on the slot; by default, they are moved there
function Items.Show(slot, place, drop)
  Show.Item(slot, place)
  slot:On('onDrop'):Add(function(event)
    event:StopPropagation()
    if drop then drop(event.Data) else Items.Move(event.Data, place) end
  end)
  if not place.id then
    slot.Tooltips = place.purpose and Text(place.purpose) or ''
    return
  end
  slot.Draggable = true
  slot:On('onDragStart'):Add(function(event)
    event:PreventDefault()
    hideTip()
    CS.DragDrop.Start(slot, 'ui://Resources/' .. place.icon, place)
  end)
  slot:On('onRollOver'):Add(function() showTip(slot, place) end)
  slot:On('onRollOut'):Add(hideTip)
  slot:On('onRemovedFromStage'):Add(hideTip)
end

return Items
