-- A task that matters: its name stands over the world for a moment. See News.lua.

return require('Brief').Of 'Task'
