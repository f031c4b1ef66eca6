-- The way to the dungeon: a worm swallows the player and spits them out below.

local Net = require 'Net'

local game = CS.GameApp.Instance
local worms, journey <const> = game.LocalAnimatorModule, CS.LOCAL_ANIM.SWITCH_SCENE

local WormRide = {}

-- Calls onSwallowed() when the worm has swallowed the player.
function WormRide.Start(onSwallowed)
  if worms:IsAnimRunning(journey) then return end
  worms:Go(journey)
  worms:GetRunLocalAnim(journey):AddEventOnce('PLAY_SWITCH_ANIM_COMPLETE', function() onSwallowed() end)
end

-- If the player can't enter, the worm spits them out where they were.
Net.Listen('Server_Change_World', function(answer)
  if answer.err_code ~= 0 then worms:SendCommand(CS.COMMAND_ANIM.ENTER_SCENE) end
end)

game:AddEventListener('LevelMsg_LoadSceneComplete', function() worms:SendCommand(CS.COMMAND_ANIM.ENTER_SCENE) end)

return WormRide
