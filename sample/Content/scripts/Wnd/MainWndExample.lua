local people = require 'Wnd.ExamplePeople'

local function skill(icon, key) return { icon = icon, key = { title = key } } end

local function slot(icon, key, values)
  values.icon, values.key = icon, { title = key }
  return values
end

return {
  player = 'Wren', look = people.Wren, level = { title = 7 },
  health = { 82, 100 }, hunger = { 56, 100 }, mind = { 91, 100 }, hour = 'Day 12, dusk',
  buffs = {
    { icon = 'buff-fed', title = '4:10' }, { icon = 'buff-warm', title = '0:48' }, { icon = 'buff-hurt', title = '6 s', kind = 'bad' },
  },
  boss = { title = 'Mossback', health = { 124, 160 } },
  tracker = {
    title = 'Before nightfall',
    steps = {
      { title = 'Light the lamp', state = 'done' }, { title = 'Bring firewood', count = '7/10' },
      { title = 'Drive the bramblehog away' },
    },
  },
  team = {
    { name = 'Mirabel', look = people.Mirabel, health = { 88, 100 } }, { name = 'Odo', look = people.Odo, health = { 27, 100 } },
  },
  build = { title = 'V' }, guild = { title = 'U' }, mail = { title = 'L', news = { title = 1 } },
  friends = { title = 'O', news = { title = 2 } },
  tasks = { title = 'J' }, craft = { title = 'C' }, bag = { title = 'B' }, menu = { title = 'Esc' }, minimap = { title = 'M' },
  toasts = { { icon = 'lantern', title = 'The lamp by the path is lit. Its light keeps the gloombells away.' } },
  gains = { { icon = 'wood', title = 'Wood +3' }, { icon = 'twigs', title = 'Twigs +2' } },
  chat = {
    { text = 'Tamsin is online.' }, { by = 'Odo', text = 'The soup is nearly done.' },
    { by = 'Mirabel', text = 'I saw a mossback by the rocks!' },
    { by = 'Odo', text = 'Then leave it in peace. It carries the whole meadow on its back.' },
    { by = 'Mirabel', text = 'I only looked!' },
  },
  cast = { name = 'Chopping the stump', done = { 62, 100 } },
  hands = {
    skills = { skill('skill-whirl', 1), skill('skill-leap', 2), skill('skill-mend', 3) },
    slots = {
      slot('axe', 4, { wear = { 7, 10 } }), slot('spear', 5, { wear = { 2, 10 } }), slot('torch', 6, { title = 4 }),
      slot('berries', 7, { title = 23 }), slot('potion', 8, { title = 2 }), slot('', 9, {}),
    },
  },
  attack = { title = 'Attack', key = { title = 'F' } }, act = { title = 'Chop', icon = 'axe', key = { title = 'Space' } },
  other = { title = 'Talk', key = { title = 'E' } }, next = { key = { title = 'Tab' } },
}
