local function task(name, note, icon, state)
  return { name = name, note = note, icon = icon, state = state or 'open', from = note, story = '', steps = {}, rewards = {} }
end

return {
  story = {
    {
      name = 'Before nightfall', note = 'Odo, at the camp', icon = 'lantern', state = 'followed',
      from = 'From Odo, at the camp',
      story = 'The lamp by the path has gone out. When it gets dark there, the gloombells come down to the houses. '
        .. 'Light it again, and bring enough wood for the night.',
      steps = {
        { title = 'Light the lamp by the path', state = 'done' },
        { title = 'Bring firewood', count = '7 / 10' },
        { title = 'Drive the bramblehog away from the stores', count = '0 / 1' },
      },
      rewards = {
        { icon = 'coin', count = 40 }, { icon = 'lantern' }, { icon = 'stew', count = 2 },
        { icon = 'ui://Common/mark-star', count = 120 },
      },
    },
    task('Four walls and a roof', 'Mirabel, at the camp', 'ui://Common/mark-home', 'ready'),
    task('What the lake gives', 'Mirabel, at the shore', 'fish'),
    task('Steps under the stones', 'Nobody knows who asks', 'ui://Common/mark-dungeon'),
    task('A garden of your own', 'Odo, at the camp', 'seeds'),
    task('Light as a barleytail', 'Old Tamsin, in the dry grass', 'feather'),
  },
  achieved = { task('Berries for the soup', 'Odo, at the camp', 'berries') },
  done = {},
}
