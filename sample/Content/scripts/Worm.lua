-- The way underground leads through a worm: it swallows the player, and spits him out below.

local Net = require 'Net'

local game = CS.GameApp.Instance
local worms, journey <const> = game.LocalAnimatorModule, CS.LOCAL_ANIM.SWITCH_SCENE

local Worm = {}

-- Calls go when the player is in it.
function Worm.Fetch(go)
  if worms:IsAnimRunning(journey) then return end
  worms:Go(journey)
  worms:GetRunLocalAnim(journey):AddEventOnce('PLAY_SWITCH_ANIM_COMPLETE', function() go() end)
end

-- Who can't go there after all is spat out where he was.
Net.Hear('Server_Change_World', function(answer)
  if answer.err_code ~= 0 then worms:SendCommand(CS.COMMAND_ANIM.ENTER_SCENE) end
end)

game:AddEventListener('LevelMsg_LoadSceneComplete', function() worms:SendCommand(CS.COMMAND_ANIM.ENTER_SCENE) end)

return Worm
