local text = [[
Dear Wren,

the beds behind my hut have more seeds than I have knees. Take these, put them where the sun comes late, and water them before the barleytails find them.

The honey is for you, not for the garden.

Odo]]

return {
  count = '5 in total, 2 unread', writes = true,
  letters = {
    { subject = 'For your garden', from = 'Odo', day = 'today', time = 'today at noon', icon = 'seeds', state = 'fresh', text = text,
      answer = true,
      things = { { icon = 'seeds', count = 12 }, { icon = 'honey', count = 2 }, { icon = 'hoe' } } },
    { subject = 'The bridge is up again', from = 'The village', day = 'today', time = 'this morning', icon = 'coin',
      state = 'fresh', text = 'Thank you for the planks! You can cross again.', things = { { icon = 'coin', count = 40 } } },
    { subject = 'Your soup was wonderful', from = 'Mirabel', day = 'yesterday', time = 'yesterday', icon = '', state = 'read',
      text = 'Will you tell me what you put in it?', things = {} },
    { subject = 'Found by the lake: one boot', from = 'Barnaby', day = '3 days', time = '3 days ago', icon = 'boots',
      state = 'read', text = 'Is it yours?', things = { { icon = 'boots' } } },
    { subject = 'Welcome to the valley', from = 'The village', day = '12 days', time = '12 days ago', icon = '', state = 'read',
      text = "We're glad you came.", things = {} },
  },
}
