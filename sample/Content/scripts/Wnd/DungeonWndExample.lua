return {
  {
    name = 'Steps under the stones', note = 'Four floors, never twice the same', icon = 'ui://Common/mark-dungeon',
    state = 'open',
    text = 'Somebody dug here for a long time, and then stopped. The lamps still burn. Nobody fills them.',
    facts = {
      { icon = 'buff-strong', title = 'For level 6 to 9' }, { icon = 'ui://Common/mark-friends', title = 'One or two people' },
      { icon = 'ui://Common/mark-time', title = 'About 20 minutes' }, { icon = 'ui://Common/mark-star', title = 'Best time: 18:40' },
    },
    prizes = { { icon = 'gem' }, { icon = 'gold' }, { icon = 'ingot' }, { icon = 'knife' }, { icon = 'potion' } },
    levels = { { name = 'Easy' }, { name = 'Fair' }, { name = 'Hard' }, { name = 'Mad', closed = true } },
    worm = {}, withOthers = true, why = 'Mad opens at level 12.',
  },
  { name = 'The frozen cellar', note = 'Opens at level 10', icon = 'buff-cold', state = 'locked' },
  { name = 'Below the reedmoor', note = 'First finish the steps under the stones', icon = 'buff-wet', state = 'locked' },
  { name = 'The old kiln', note = 'Only with a team of two or more', icon = 'buff-warm', state = 'locked' },
}
