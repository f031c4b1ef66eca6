local function fellow(title, rank, level, seen, state, icon)
  return { title = title, rank = rank, level = level, seen = seen, state = state or 'there', icon = icon or '' }
end

return {
  -- `own` is the player's row in the list of members.
  name = 'Friends of the Oak', level = 'Level 4, 17 of 30 members', honour = { 640, 1000 },
  about = 'We plant more than we fell, and nobody eats alone.',
  notice = 'On the longest night we meet at the great fire. Bring wood, bring songs, and please, someone bring a pot.',
  open = true, me = 'member', leads = true, own = 2, crest = 'mark-guild',
  people = {
    fellow('Odo', 'Leader', 12, 'at home', 'there', 'ui://Common/mark-leader'),
    fellow('Wren', 'Officer', 7, 'at the camp', 'there', 'ui://Common/mark-star'),
    fellow('Mirabel', 'Member', 8, 'by the rocks'),
    fellow('Barnaby', 'Member', 6, 'under the stones'),
    fellow('Tamsin', 'Member', 5, 'in the dry grass'),
    fellow('Hesper', 'Member', 9, 'yesterday', 'away'),
    fellow('Fennimore', 'Member', 4, 'a week ago', 'away'),
    fellow('Ottilie', 'Member', 2, 'a week ago', 'away'),
    fellow('Perrin', 'Member', 1, 'a month ago', 'away'),
  },
  wishes = { fellow('Linnet', '', 3, 'today'), fellow('Bram', '', 5, 'yesterday', 'away') },
  others = { fellow('The Reed People', '12 of 30', 3, ''), fellow('Night Lamps', '24 of 30', 6, '') },
}
