return {
  { icon = 'plank', count = 12, title = 'Plank', text = 'Straight, and smells of the forest.' }, { icon = 'stone', count = 16 },
  { icon = 'leather', count = 3 }, { icon = 'potion', count = 2 },
}
