local people = require 'Wnd.ExamplePeople'

return {
  title = 'The way is clear!', place = 'Steps under the stones, hard', stars = 2, again = 'Play again', level = 'Level 7, +120 XP', growth = { 720, 900 },
  team = {
    { name = 'Wren', look = people.Wren, note = '31 enemies, fell once' },
    { name = 'Mirabel', look = people.Mirabel, note = '24 enemies, 9 chests', best = true },
  },
  facts = {
    { icon = 'ui://Common/mark-time', number = '18:40', title = '2:10 faster than before' },
    { icon = 'ui://Common/mark-dungeon', number = '11 of 13', title = 'rooms explored' },
    { icon = 'ui://Common/mark-boss', number = 55, title = 'enemies defeated' },
    { icon = 'ui://Common/mark-heart', number = 1, title = 'times revived' },
  },
  prizes = {
    { icon = 'coin', count = 320 }, { icon = 'gem', count = 2, state = 'new' }, { icon = 'ingot', count = 6 },
    { icon = 'knife', state = 'new' }, { icon = 'potion', count = 3 }, { icon = 'leather', count = 4 },
  },
}
