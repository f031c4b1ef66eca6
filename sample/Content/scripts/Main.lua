-- The first script. The game runs it once and then calls the global functions below.

local Net = require 'Net'
_G.Net = Net -- the game brings what the servers send to Net.OnAck

-- Called right after this script.
function DoLaunch()
  print('Scripts run on ' .. _VERSION)
end

-- Called when the windows can be shown.
function InitUI()
end

-- Called each frame, with the seconds of game time since the start.
function Update(seconds)
end

-- Called once at the end.
function OnDestroy()
end
