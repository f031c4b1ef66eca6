-- Whether there are new friends or friend requests since the friends window was last closed. The game's own hint ends with the room.

local Net = require 'Net'

local tips = CS.FunctionStateTipManager.Instance

local NewFriends = { exist = false }

-- The id of this feature in the table Resallfunction.
local feature <const> = 516

CS.GameApp.Instance:AddEventListener('LevelMsg_FunctionStateTipNum', function()
  for _, tip in pairs(tips.FunctionTipLst) do
    if tip.Id == feature then NewFriends.exist = true end
  end
end)

-- The player may have chosen another character.
Net.Listen('Server_EnterGame_res', function() NewFriends.exist = false end)

function NewFriends.MarkSeen()
  NewFriends.exist = false
  tips:RemoveFunctionTip(feature) -- also updates the main window
end

return NewFriends
