return 'home'
