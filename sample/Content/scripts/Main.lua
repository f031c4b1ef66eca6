-- The first script. The game runs it once and then calls the global functions below.

local Task = require 'Task'

Net = require 'Net' -- the game brings what the servers send to Net.OnAck

-- Called right after this script.
function DoLaunch()
end

-- Called when windows can be shown.
function InitUI()
end

-- Called each frame, with the seconds of game time since the start.
function Update(seconds)
  Task.Update(seconds)
end

-- Called once at the end.
function OnDestroy()
end
