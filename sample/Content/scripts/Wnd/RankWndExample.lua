return {
  me = 2, -- the player's own place
  people = {
    { place = 1, name = 'Odo', points = 6, seen = 'a month ago' },
    { place = 2, name = 'Wren', points = 5, seen = 'today' },
    { place = 3, name = 'Mirabel', points = 5, seen = 'yesterday' },
    { place = 4, name = 'Barnaby', points = 2, seen = '3 days ago' },
  },
}
