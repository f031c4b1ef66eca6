return {
  {
    name = 'Steps under the stones', note = 'Four floors, never twice the same', icon = 'ui://Common/mark-dungeon',
    state = 'open',
    text = 'Someone dug here for a long time, and then stopped. The lamps still burn. Nobody fills them.',
    facts = {
      { icon = 'buff-strong', title = 'For levels 6 to 9' }, { icon = 'ui://Common/mark-friends', title = '1 to 2 players' },
      { icon = 'ui://Common/mark-time', title = 'About 20 minutes' }, { icon = 'ui://Common/mark-star', title = 'Best time: 18:40' },
    },
    prizes = { { icon = 'gem' }, { icon = 'gold' }, { icon = 'ingot' }, { icon = 'knife' }, { icon = 'potion' } },
    levels = { { name = 'Easy' }, { name = 'Normal' }, { name = 'Hard' }, { name = 'Insane', closed = true } },
    worm = {}, -- the player can send the worm
    withOthers = true, why = '“Insane” unlocks at level 12',
  },
  { name = 'The frozen cellar', note = 'Unlocks at level 10', icon = 'buff-cold', state = 'locked' },
  { name = 'Below the Reedmoor', note = 'Complete “Steps under the stones” first', icon = 'buff-wet', state = 'locked' },
  { name = 'The old kiln', note = 'Requires a team of two or more', icon = 'buff-warm', state = 'locked' },
}
