-- The player's quests, and the one that the player follows in the corner of the main window.

local AchivementModel = require 'Model.AchivementModel'
local News = require 'News'
local FormatMinutes = require 'FormatMinutes'
local Show = require 'Show'
local Text = require 'Text'

local Quests = {}

local game = CS.GameApp.Instance
local manager = CS.TaskManager.Instance

-- Returns the name of an NPC by its prefab.
function Quests.NameOf(npc)
  return Text(CS.DBManager.Getinstance():GetResanimAsset_defaultList().PrefabAnimAsset[npc].Name)
end

-- Returns who gave the quest, and where to find them.
local function questGiverOf(quest)
  local npc = quest.publishNpc ~= '' and quest.publishNpc or quest.taskNpc
  return npc == '' and Text 'task.own' or Text('task.asks', Quests.NameOf(npc), Text('where.' .. npc))
end

-- isFinished: shows all steps as done, because the servers don't send the progress of quests that were finished on another day.
local function describeSteps(quest, isFinished)
  local rows = {}
  for _, target in pairs(quest.taskTargetList) do
    local progress = isFinished and target.para or target.progress
    table.insert(rows, {
      title = Text(target.description), count = progress .. ' / ' .. target.para, state = progress >= target.para and 'done' or 'open',
    })
  end
  if not isFinished and quest.state == CS.TaskState.Complete and quest.taskNpc ~= '' then
    table.insert(rows, { title = Text('task.tell', Quests.NameOf(quest.taskNpc)), count = '', state = 'open' })
  end
  return rows
end

local function describeQuest(quest, isFinished)
  local followedQuest = manager.CurrentTaskItem
  local rewards = {}
  for _, reward in pairs(manager:GetTaskReward(quest.id)) do
    local item = CS.DBManager.Getinstance():GetResitem_templateList():GetItem(reward.id)
    if item then table.insert(rewards, { icon = item.Icon, count = reward.para > 1 and reward.para or nil }) end
  end
  local first = quest.taskTargetList.Count > 0 and quest.taskTargetList[0].icon or 'map'
  return {
    id = quest.id, name = Text(quest.title), note = quest.taskNpc ~= '' and Quests.NameOf(quest.taskNpc) or '', from = questGiverOf(quest),
    icon = first, story = Text(quest.description), steps = describeSteps(quest, isFinished), rewards = rewards,
    state = followedQuest and followedQuest.id == quest.id and 'followed' or 'open', mayFollow = manager.ActiveDict:ContainsKey(quest.id),
  }
end

local function describeAll(quests, areFinished)
  local rows = {}
  for _, quest in pairs(quests) do table.insert(rows, describeQuest(quest, areFinished)) end
  return rows
end

function Quests.All()
  return { story = describeAll(manager.ProgressDict), achieved = AchivementModel.All(), done = describeAll(manager.CompleteDict, true) }
end

-- Returns the first item that the player still needs for the followed quest.
function Quests.NeededItem()
  local quest = manager.CurrentTaskItem
  for _, target in pairs(quest and quest.taskTargetList or {}) do
    if target.progress < target.para then return target.id end
  end
end

function Quests.Follow(id)
  manager.CurrentTaskItem = manager:GetTaskItemData(id)
  game:DispatchEvent('TaskWnd.OnTaskRefreshed', id)
end

-- When quests with a time limit end, in seconds of server time.
local endTimes = {}

game:AddEventListener('TaskModel.OnTaskAddTimer', function(event)
  endTimes[event.Data.taskId] = CS.UtilFunc.ServerNow() + event.Data.leftTime
end)
game:AddEventListener('TaskModel.OnTaskRemoveTimer', function() endTimes = {} end)

-- Returns the remaining time as a text. Empty if there is no limit, or if the player brought everything in time but hasn't handed it in.
local function remainingTime(quest)
  local seconds = (endTimes[quest.id] or 0) - CS.UtilFunc.ServerNow()
  return seconds > 0 and '  ' .. FormatMinutes(seconds) or ''
end

-- Shows the followed quest in the main window. Its button and key open the list.
function Quests.ShowTracker(wnd)
  local function updateTracker()
    local quest = manager.CurrentTaskItem
    wnd:Show {
      tasks = { title = 'J' },
      tracker = quest and { title = Text(quest.title) .. remainingTime(quest), steps = describeSteps(quest) } or false,
    }
  end
  updateTracker()
  wnd:Every(1, function()
    local quest = manager.CurrentTaskItem
    if quest and endTimes[quest.id] then wnd:Show { tracker = { title = Text(quest.title) .. remainingTime(quest) } } end
  end)
  for event, note in pairs { TaskEvent_TaskAccept_Tips = 'task.new', TaskEvent_TaskComplete_Tips = 'task.over' } do
    wnd:OnEvent(event, function(tips)
      News { title = Text(manager:GetTaskItemData(tonumber(tips.id)).title), note = Text(note) }
    end)
  end
  for _, button in ipairs { 'tasks', 'tracker' } do wnd:OnButtonOrKey(button, 'J', 'TaskWnd') end
  wnd:OnEvent('TaskWnd.OnTaskRefreshed', updateTracker)
  wnd:OnEvent('Game_Language_Changed', updateTracker)
end

return Quests
