local function recipe(name, icon, kind, note, state)
  return { name = name, icon = icon, kind = kind, note = note, state = state or 'ready', text = '', place = 'By hand, 5 s', needs = {} }
end

return {
  recipes = {
    {
      name = 'Lantern', icon = 'lantern', kind = 'tools', note = 'Thread is missing', state = 'missing',
      text = 'Burns for three nights. Gloombells keep away from its light.', place = 'At a workbench, 20 s',
      needs = {
        { title = 'Iron ingot', icon = 'ingot', where = 'bag and chest', count = '4 / 1' },
        { title = 'Wild honey', icon = 'honey', where = 'bag', count = '2 / 1' },
        { title = 'Thread', icon = 'thread', where = 'spun from grass', count = '1 / 2', state = 'missing' },
        { title = 'Wood', icon = 'wood', where = 'bag', count = '17 / 2' },
      },
      hint = 'One thread is missing. Click it to see how it is made.',
    },
    recipe('Stone axe', 'axe', 'tools', '2 can be made'),
    recipe('Torch', 'torch', 'tools', '8 can be made'),
    recipe('Spear', 'spear', 'tools', '1 can be made'),
    recipe('Bucket', 'bucket', 'home', '3 things are missing', 'missing'),
    recipe('Stew', 'stew', 'food', 'Nobody told you yet', 'unknown'),
    recipe('Straw hat', 'straw-hat', 'wear', '1 can be made'),
  },
  queue = {
    { icon = 'axe', time = 'Done', state = 'done' },
    { icon = 'plank', title = 6, time = '0:18', progress = { 6, 10 }, state = 'runs' },
    { icon = 'torch', title = 4, time = '0:40', state = 'waits' },
    { icon = 'rope', time = '0:12', state = 'waits' },
  },
}
