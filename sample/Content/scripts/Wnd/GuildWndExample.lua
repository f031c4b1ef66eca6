local function row(title, rank, level, seen, state, icon)
  return { title = title, rank = rank, level = level, seen = seen, state = state or 'there', icon = icon or '' }
end

return {
  -- `me`: 'member' of this guild, or 'stranger'; `leads`: whether the player can manage the guild; `own`: the player's index in
  -- `people`; `wishes`: applications to join; `others`: other guilds
  name = 'Friends of the Oak', level = 'Level 4, 17 of 30 members', honour = { 640, 1000 },
  about = 'We plant more than we fell, and nobody eats alone.',
  notice = 'On the longest night we meet at the great fire. Bring wood, bring songs, and please, someone bring a pot.',
  open = true, me = 'member', leads = true, own = 2, crest = 'mark-guild',
  people = {
    row('Odo', 'Leader', 12, 'at home', 'there', 'ui://Common/mark-leader'),
    row('Wren', 'Officer', 7, 'at the camp', 'there', 'ui://Common/mark-star'),
    row('Mirabel', 'Member', 8, 'by the rocks'),
    row('Barnaby', 'Member', 6, 'under the stones'),
    row('Tamsin', 'Member', 5, 'in the dry grass'),
    row('Hesper', 'Member', 9, 'yesterday', 'away'),
    row('Fennimore', 'Member', 4, 'a week ago', 'away'),
    row('Ottilie', 'Member', 2, 'a week ago', 'away'),
    row('Perrin', 'Member', 1, 'a month ago', 'away'),
  },
  wishes = { row('Linnet', '', 3, 'today'), row('Bram', '', 5, 'yesterday', 'away') },
  others = { row('The Reed People', '12 of 30', 3, ''), row('Night Lamps', '24 of 30', 6, '') },
}
