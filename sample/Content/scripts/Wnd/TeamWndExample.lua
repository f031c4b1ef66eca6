local people = require 'Wnd.ExamplePeople'

return {
  where = 'Steps under the stones, hard', open = true, me = 'leader',
  members = {
    { name = 'Wren', look = people.Wren, note = 'Level 7', state = 'ready', role = 'leader',
      supplies = { { icon = 'potion', count = 2 }, { icon = 'torch', count = 4 }, { icon = 'stew' } } },
    { name = 'Mirabel', look = people.Mirabel, note = 'Level 8', state = 'ready',
      supplies = { { icon = 'arrow', count = 40 }, { icon = 'honey', count = 3 } } },
    { name = 'Barnaby', look = people.Barnaby, note = 'offline', state = 'away' },
    { name = '', note = 'Room for one more', state = 'free' },
  },
}
