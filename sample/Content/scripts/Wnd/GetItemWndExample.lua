return { { icon = 'lantern' }, { icon = 'seeds', count = 4 } }
