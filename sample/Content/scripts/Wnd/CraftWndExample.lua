local function recipe(name, icon, kind, note, state)
  return {
    id = icon, name = name, icon = icon, kind = kind, note = note, state = state or 'ready', text = '', place = 'By hand, 5 s', needs = {},
  }
end

return {
  recipes = {
    {
      id = 'lantern', name = 'Lantern', icon = 'lantern', kind = 'tools', note = 'Missing: Thread', state = 'missing',
      text = 'Burns for three nights. Gloombells keep away from its light.', place = 'Workbench, 20 s',
      needs = {
        { title = 'Iron ingot', icon = 'ingot', where = 'bag and chest', count = '4 / 1' },
        { title = 'Wild honey', icon = 'honey', where = 'bag', count = '2 / 1' },
        { title = 'Thread', icon = 'thread', where = 'spun from grass', count = '1 / 2', state = 'missing' },
        { title = 'Wood', icon = 'wood', where = 'bag', count = '17 / 2' },
      },
      hint = "One thread is missing. Click it to see how it's made.",
    },
    recipe('Stone axe', 'axe', 'tools', 'Can craft 2'),
    recipe('Torch', 'torch', 'tools', 'Can craft 8'),
    recipe('Spear', 'spear', 'tools', 'Can craft 1'),
    recipe('Bucket', 'bucket', 'home', '3 materials missing', 'missing'),
    recipe('Stew', 'stew', 'food', 'Workbench needed', 'unknown'),
    recipe('Straw hat', 'straw-hat', 'wear', 'Can craft 1'),
  },
  queue = {
    { icon = 'axe', time = 'Done', state = 'done' },
    { icon = 'plank', title = 6, time = '0:18', progress = { 6, 10 }, state = 'runs' },
    { icon = 'torch', title = 4, time = '0:40', state = 'waits' },
    { icon = 'rope', time = '0:12', state = 'waits' },
  },
}
