-- The frame around the player's portrait. Achievements unlock frames, and the player always wears the best one.

local Net = require 'Net'

local HeadBoaderModel = {}

local equipped = 0

Net.Listen('Server_Avatar_Box_Infos_Ntf', function(frames)
  equipped = frames.equip_id
  -- The last frame in the list is the best.
  local best = #frames.list > 0 and frames.list[#frames.list].boxid or 0
  if best ~= equipped then Net.Send('Client_Equip_Avatar_Box_Req', { boxid = best }) end
end)

Net.Listen('Server_Equip_Avatar_Box_Rsp', function(response) equipped = response.new_boxid end)

function HeadBoaderModel.GetEquipedBorderId() return equipped end

return HeadBoaderModel
