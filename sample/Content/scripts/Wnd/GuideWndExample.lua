return {
  title = 'The cellar', story = 'Defeat every enemy on a floor to open the way down. You keep everything you find.',
}
