return {
  playerlist = {
    { name = 'Wren', level = 7 }, { name = 'Mirabel', level = 9 }, { name = 'Odo', level = 12 }, { name = 'Tamsin', level = 1 },
  },
}
