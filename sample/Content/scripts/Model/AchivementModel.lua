-- The player's achievements. New features can depend on them.

local Net = require 'Net'
local News = require 'News'
local Text = require 'Text'

local AchivementModel = {}

-- The server's status of a reached achievement. It is 0 before that, and 2 when the player has taken the reward.
local reached <const> = 1

-- The status of each achievement, by its id, and how often each condition was met, by the id of the condition.
local statuses, counts = {}, {}

-- Calls act with each achievement of a message. The server sends them in nested groups.
local function forEachAchievement(message, act)
  for _, first in ipairs(message.achieve_info.achieve_info or {}) do
    for _, second in ipairs(first.second_type or {}) do
      for _, achievement in ipairs(second.achieve_list or {}) do act(achievement) end
    end
  end
end

Net.Listen('Server_EnterGame_res', function() statuses, counts = {}, {} end)

local function updateAchievements(message)
  for _, kind in ipairs(message.achieve_info.conditions_info or {}) do
    for _, condition in ipairs(kind.conditions_info or {}) do counts[condition.conditions[1]] = condition.finish_times end
  end
  forEachAchievement(message, function(achievement) statuses[achievement.achieve_id] = achievement.status end)
  CS.GameApp.Instance:DispatchEvent 'System_unLock_Module_Check' -- the game checked new features before the achievements were known
end

for _, name in ipairs { 'Server_Notify_All_Achieve', 'Server_Update_Achieve', 'Server_Finish_Achieve' } do
  Net.Listen(name, updateAchievements)
end

Net.Listen('Server_Finish_Achieve', function(message)
  forEachAchievement(message, function(achievement)
    local row = CS.DBManager.Getinstance():GetResachievement(achievement.achieve_id)
    News({ title = Text(row.Name), note = Text 'task.achievedNew' }, 'achivement')
  end)
end)

function AchivementModel.GetAchieveStatusByAchieveID(id)
  return (statuses[id] or 0) >= reached
end

-- Returns all achievements as rows for TaskWnd.
function AchivementModel.All()
  local all = {}
  for _, row in pairs(CS.DBManager.Getinstance():GetResachievementList().dictTable) do
    local status, count = statuses[row.ID] or 0, math.min(counts[row.Condition1] or 0, row.TargetNum)
    local item = CS.DBManager.Getinstance():GetResitem_templateList():GetItem(row.Award)
    table.insert(all, {
      id = row.ID, name = Text(row.Name), note = count .. ' / ' .. row.TargetNum, from = '', story = Text(row.Description),
      icon = status >= reached and 'ui://Common/mark-star' or 'ui://Common/mark-star-empty',
      state = status == reached and 'ready' or 'open', steps = {}, take = status == reached,
      rewards = { { icon = item.Icon, count = row.Count > 1 and row.Count or nil } }, award = { [item.ID] = row.Count },
    })
  end
  return all
end

return AchivementModel
