return { icon = 'lantern', title = 'Lantern', note = 'For the first time' }
