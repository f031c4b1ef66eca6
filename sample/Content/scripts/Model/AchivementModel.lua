-- What the player has achieved, as the server tells it. New features may wait for it.

local Net = require 'Net'

local AchivementModel = {}

local done <const> = 1

local achieved = {}

local function hear(message)
  for _, first in ipairs(message.achieve_info.achieve_info or {}) do
    for _, second in ipairs(first.second_type or {}) do
      for _, one in ipairs(second.achieve_list or {}) do achieved[one.achieve_id] = one.status >= done end
    end
  end
end

for _, name in ipairs { 'Server_Notify_All_Achieve', 'Server_Update_Achieve', 'Server_Finish_Achieve' } do Net.Hear(name, hear) end

function AchivementModel.GetAchieveStatusByAchieveID(id)
  return achieved[id] == true
end

return AchivementModel
