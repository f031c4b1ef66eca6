-- A large message over the world, such as the name of a quest. See News.lua.

return require('Banner').Of 'Task'
