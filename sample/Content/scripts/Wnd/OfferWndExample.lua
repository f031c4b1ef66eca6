local function nothing() end

return {
  title = 'Camp stall', text = 'Trade what you found below.',
  take = { title = 'Trade', act = nothing }, others = { title = 'Refresh (2)', act = nothing },
  offers = {
    { icon = 'potion', title = 'Potion', note = '<img src="ui://Resources/gold" width="18" height="18"/>1', state = 'open' },
    { icon = 'spear', title = 'Spear', note = '<img src="ui://Resources/gold" width="18" height="18"/>3', state = 'missing' },
    { icon = 'stew', title = 'Stew', note = 'Sold out', state = 'gone' },
  },
}
