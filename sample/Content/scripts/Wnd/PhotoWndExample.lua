return { caption = 'Wren' }
