return { icon = 'ui://Common/mark-star', title = 'Woodcutter', note = 'Achievement unlocked! Press J for your reward.' }
