local people = require 'Wnd.ExamplePeople'

local lastId = 0

-- Returns an item. values: further fields, or other values for the fields below
local function thing(name, kind, amount, values)
  lastId = lastId + 1
  local item = {
    id = lastId, name = name, icon = name, kind = kind, amount = amount, count = amount > 1 and amount or nil, isEdible = kind == 'food',
    isEquippable = kind == 'tools' or kind == 'wear',
  }
  for key, value in pairs(values or {}) do item[key] = value end
  return item
end

local things = {
  thing('axe', 'tools', 1, { wear = { 7, 10 } }), thing('pickaxe', 'tools', 1, { wear = { 2, 10 } }), thing('torch', 'tools', 4),
  thing('log', '', 17, { icon = 'wood' }), thing('stone', '', 8), thing('berries', 'food', 23), thing('roast', 'food', 2),
  thing('rope', '', 3), thing('cutgrass', '', 31, { icon = 'grass' }), thing('twigs', '', 12), thing('flint', '', 9),
  thing('honey', 'food', 2), thing('seeds', '', 6), thing('fish', 'food', 2, { state = 'stale' }), thing('feather', '', 5),
  thing('gold', '', 3), thing('mushroom', 'food', 4, { state = 'spoiled' }), thing('cloth', '', 2), thing('egg', 'food', 2),
  thing('bread', 'food', 1), thing('hide', '', 3, { icon = 'leather' }), thing('potion', '', 2, { state = 'new' }),
}
for place = #things + 1, 35 do things[place] = {} end

return {
  coins = '1,284', places = '22 of 35 slots', things = things,
  player = {
    name = 'Wren', role = 'Woodcutter, level 7', look = people.Wren,
    bars = { health = { 82, 100 }, hunger = { 56, 100 }, mind = { 91, 100 } },
    worn = { thing('strawhat', 'wear', 1, { icon = 'straw-hat', wear = { 9, 10 } }), thing('tunic', 'wear', 1, { wear = { 6, 10 } }) },
    extra = { thing('axe', 'tools', 1, { wear = { 7, 10 } }), thing('backpack', 'wear', 1) },
  },
}
