local function nothing() end

return {
  title = 'The stall in the camp', text = 'What you find below is worth something here.',
  take = { title = 'Trade', act = nothing }, others = { title = 'Others (2)', act = nothing },
  offers = {
    { icon = 'potion', title = 'Potion', note = '<img src="ui://Resources/gold" width="18" height="18"/>1', state = 'open' },
    { icon = 'spear', title = 'Spear', note = '<img src="ui://Resources/gold" width="18" height="18"/>3', state = 'missing' },
    { icon = 'stew', title = 'Stew', note = 'Taken', state = 'gone' },
  },
}
