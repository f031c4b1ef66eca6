-- Something was achieved: see News.lua.

return require('Window').Of 'Task'
