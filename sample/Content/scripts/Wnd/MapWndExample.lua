local function kind(name, icon, count, hidden)
  return { name = name, icon = icon, count = count, hidden = hidden }
end

local function sign(name, icon, x, y)
  return { name = name, icon = 'ui://Common/mark-' .. icon, at = { x, y } }
end

return {
  place = 'The valley', known = '62% explored',
  kinds = {
    kind('Friends', 'ui://Common/mark-friends', 2), kind('Homes', 'ui://Common/mark-home', 3),
    kind('Quests', 'ui://Common/mark-ask', 4), kind('Bosses', 'ui://Common/mark-boss', 1),
    kind('Dungeons', 'ui://Common/mark-dungeon', 1), kind('Resources', 'pickaxe', nil, true),
    kind('My markers', 'ui://Common/mark-place', 1),
  },
  marks = { { title = 'Mushrooms' } },
  regions = {
    { name = 'Dry Grass', at = { 150, 140 } }, { name = 'Firwood', at = { 560, 170 } }, { name = 'Stillwater', at = { 520, 450 } },
    { name = 'Reedmoor', at = { 240, 490 } },
  },
  signs = {
    sign('Old thornback', 'boss', 300, 180), sign('My home', 'home', 470, 282), sign('Odo', 'ask', 520, 320),
    sign('Steps under the stones', 'dungeon', 640, 270), sign('Mirabel', 'friends', 356, 372),
    sign('Mushrooms', 'place', 250, 460),
  },
}
