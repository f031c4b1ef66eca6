local people = require 'Wnd.ExamplePeople'

local function person(name, note, state, frame)
  return { name = name, look = people[name], note = note, state = state or 'there', frame = frame }
end

return {
  friends = {
    person('Tamsin', 'wants to be your friend', 'asks'), person('Mirabel', 'by the rocks', 'there', 'straw'),
    person('Odo', 'at home', 'there', 'leaf'),
    person('Barnaby', 'under the stones'), person('Hesper', 'yesterday', 'away'), person('Fennimore', 'a week ago', 'away'),
  },
  near = { person('Mirabel', 'by the rocks') },
  blocked = {},
  channels = {
    { name = 'World', news = 9, lines = {} }, { name = 'Nearby', lines = {} }, { name = 'Team', news = 1, lines = {} },
    { name = 'Guild', lines = {} },
    { name = 'Mirabel', selected = true, lines = {
      { text = 'Yesterday' },
      { by = 'Wren', me = true, time = '21:40', text = 'Did you see the lights over the reeds last night?' },
      { by = 'Mirabel', time = '21:41', text = 'I did. I counted nine, and one of them counted me.' },
      { by = 'Wren', me = true, time = '21:41', text = 'Then stay by the fire.' },
      { by = 'Mirabel', time = '21:43', text = 'I am by the fire. So are they, by now. They like the warm stones, and I like the company.' },
      { by = 'Wren', me = true, time = '21:44', text = 'Save some soup for me.' },
      { by = 'Mirabel', time = '21:46', text = 'There is none left. One of the lights was hungry.' },
      { text = 'Today' },
      { by = 'Mirabel', time = '17:58', text = 'Good morning! Or whatever this is.' },
      { by = 'Mirabel', time = '18:02', text = 'Are you coming to the rocks? There is a mossback, and it carries a whole meadow.' },
      { by = 'Wren', me = true, time = '18:04', text = 'Soon. I still have to light the lamp for Odo.' },
      { by = 'Mirabel', time = '18:05', text = 'Bring an axe, the old tree fell across the path.' },
      { by = 'Wren', me = true, time = '18:05', text = 'I have it. And soup!' },
      { time = '18:06', text = 'Mirabel invites you to join a team.' },
      { by = 'Mirabel', time = '18:07', text = "I'll wait by the reeds, then. It won't run away, it's asleep." },
    } },
  },
}
