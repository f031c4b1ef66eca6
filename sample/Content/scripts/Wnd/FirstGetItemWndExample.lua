return { icon = 'lantern', title = 'Lantern', note = 'First-clear bonus' }
