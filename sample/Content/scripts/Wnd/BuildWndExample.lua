local function piece(title, icon, costOrRequirement, state)
  return { title = title, icon = 'ui://Build/thing-' .. icon, cost = costOrRequirement, state = state or 'ready' }
end

local function costText(thing, count)
  return ('<img src="ui://Resources/%s" width="18" height="18"/> %d '):format(thing, count)
end

return {
  keys = {
    { key = 'Click', title = 'Place' }, { key = 'R', title = 'Rotate' }, { key = 'Esc', title = 'Cancel' },
    { key = 'Q X', title = 'Rotate view' },
  },
  kind = 'walls',
  level = 2,
  bars = { health = { 82, 100 }, hunger = { 56, 100 }, mind = { 91, 100 } },
  pieces = {
    houses = { piece('Hut', 'hut', costText('wood', 40)), piece('Tent', 'tent', costText('cloth', 12)) },
    walls = {
      piece('Fence', 'fence', costText('wood', 2)), piece('Post', 'fence-post', costText('wood', 1)),
      piece('Lamp', 'lamp', costText('wood', 4) .. costText('honey', 1)),
      piece('Stone wall', 'boulder-1', costText('stone', 12), 'missing'),
      piece('Hedge', 'berrybush-full', costText('seeds', 3)), piece('Gatehouse', 'hut', 'Home level 3', 'locked'),
      piece('Tent wall', 'tent', 'Home level 4', 'locked'),
    },
    things = { piece('Workbench', 'workbench', costText('wood', 8)), piece('Chest', 'chest', costText('wood', 6)) },
    plants = { piece('Flower', 'flower-1', costText('seeds', 1)), piece('Sapling', 'sapling-1', costText('seeds', 1)) },
  },
}
