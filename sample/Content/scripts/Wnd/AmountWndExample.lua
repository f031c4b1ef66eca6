return { title = 'Twigs', most = 40, amount = 12 }
