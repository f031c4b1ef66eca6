return { icon = 'lantern', title = 'Lantern', note = 'New item!' }
