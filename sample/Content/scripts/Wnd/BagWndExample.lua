local people = require 'Wnd.ExamplePeople'

local function nothing() end

local things = {
  { icon = 'axe', kind = 'tools', wear = { 7, 10 }, use = 'Put away', actions = {
    { title = 'Put away', key = 'E', act = nothing }, { title = 'Give to Mirabel', act = nothing },
    { title = 'To the quick slots', act = nothing }, { title = 'Drop', act = nothing },
  } },
  { icon = 'pickaxe', kind = 'tools', wear = { 2, 10 } }, { icon = 'torch', kind = 'tools', count = 4 },
  { icon = 'wood', count = 17 }, { icon = 'stone', count = 8 }, { icon = 'berries', kind = 'food', count = 23 },
  { icon = 'roast', kind = 'food', count = 2 }, { icon = 'rope', count = 3 }, { icon = 'grass', count = 31 },
  { icon = 'twigs', count = 12 }, { icon = 'flint', count = 9 }, { icon = 'honey', kind = 'food', count = 2, use = 'Eat' },
  { icon = 'seeds', count = 6 }, { icon = 'fish', kind = 'food', count = 2, state = 'stale' }, { icon = 'feather', count = 5 },
  { icon = 'gold', count = 3 }, { icon = 'mushroom', kind = 'food', count = 4, state = 'spoiled' }, { icon = 'cloth', count = 2 },
  { icon = 'key', state = 'new' }, { icon = 'map', state = 'new' }, { icon = 'egg', kind = 'food', count = 2 },
  { icon = 'bread', kind = 'food' }, { icon = 'leather', count = 3 }, { icon = 'potion', count = 2 },
}
for place = #things + 1, 42 do things[place] = {} end

return {
  coins = '1,284', places = '24 of 42 places', things = things,
  player = {
    name = 'Wren', role = 'Woodcutter, level 7', look = people.Wren,
    health = { 82, 100 }, hunger = { 56, 100 }, mind = { 91, 100 },
    worn = { { icon = 'straw-hat', wear = { 9, 10 } }, { icon = 'tunic', wear = { 6, 10 } }, { icon = 'boots', wear = { 1, 10 } } },
    extra = { { icon = 'axe', wear = { 7, 10 } }, { icon = 'backpack' }, {} },
  },
}
