return { title = 'Twigs', yes = 'Drop', most = 40, amount = 12 }
