return 'home' -- a film in Films.lua
