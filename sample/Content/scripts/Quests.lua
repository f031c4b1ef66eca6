-- The player's quests, and the one that the player follows in the corner of the main window.

local AchivementModel = require 'Model.AchivementModel'
local News = require 'News'
local FormatMinutes = require 'FormatMinutes'
local Show = require 'Show'
local Text = require 'Text'

local Quests = {}

local game = CS.GameApp.Instance
local manager = CS.TaskManager.Instance

local function nameOf(person)
  return Text(CS.DBManager.Getinstance():GetResanimAsset_defaultList().PrefabAnimAsset[person].Name)
end

-- Returns who gave the quest, and where to find them.
local function askerOf(task)
  local person = task.publishNpc ~= '' and task.publishNpc or task.taskNpc
  return person == '' and Text 'task.own' or Text('task.asks', nameOf(person), Text('where.' .. person))
end

-- isOver: the servers don't send the steps of quests that were finished on another day
local function steps(task, isOver)
  local shown = {}
  for _, target in pairs(task.taskTargetList) do
    local progress = isOver and target.para or target.progress
    table.insert(shown, {
      title = Text(target.description), count = progress .. ' / ' .. target.para, state = progress >= target.para and 'done' or 'open',
    })
  end
  if not isOver and task.state == CS.TaskState.Complete and task.taskNpc ~= '' then
    table.insert(shown, { title = Text('task.tell', nameOf(task.taskNpc)), count = '', state = 'open' })
  end
  return shown
end

local function describe(task, isOver)
  local followed = manager.CurrentTaskItem
  local rewards = {}
  for _, reward in pairs(manager:GetTaskReward(task.id)) do
    local item = CS.DBManager.Getinstance():GetResitem_templateList():GetItem(reward.id)
    if item then table.insert(rewards, { icon = item.Icon, count = reward.para > 1 and reward.para or nil }) end
  end
  local first = task.taskTargetList.Count > 0 and task.taskTargetList[0].icon or 'map'
  return {
    id = task.id, name = Text(task.title), note = task.taskNpc ~= '' and nameOf(task.taskNpc) or '', from = askerOf(task),
    icon = first, story = Text(task.description), steps = steps(task, isOver), rewards = rewards,
    state = followed and followed.id == task.id and 'followed' or 'open', mayFollow = manager.ActiveDict:ContainsKey(task.id),
  }
end

local function all(of, areOver)
  local shown = {}
  for _, task in pairs(of) do table.insert(shown, describe(task, areOver)) end
  return shown
end

function Quests.All()
  return { story = all(manager.ProgressDict), achieved = AchivementModel.All(), done = all(manager.CompleteDict, true) }
end

-- Returns the first item that the player still needs for the followed quest.
function Quests.Wanted()
  local task = manager.CurrentTaskItem
  for _, target in pairs(task and task.taskTargetList or {}) do
    if target.progress < target.para then return target.id end
  end
end

function Quests.Follow(id)
  manager.CurrentTaskItem = manager:GetTaskItemData(id)
  game:DispatchEvent('TaskWnd.OnTaskRefreshed', id)
end

-- When quests with a time limit end, in seconds of server time.
local ends = {}

game:AddEventListener('TaskModel.OnTaskAddTimer', function(event)
  ends[event.Data.taskId] = CS.UtilFunc.ServerNow() + event.Data.leftTime
end)
game:AddEventListener('TaskModel.OnTaskRemoveTimer', function() ends = {} end)

-- Returns the time that is left. Nil if there is no limit.
local function timeFor(task)
  if not ends[task.id] then return '' end
  return '  ' .. FormatMinutes(math.max(ends[task.id] - CS.UtilFunc.ServerNow(), 0))
end

-- Shows the followed quest in the main window. Its button and key open the list.
function Quests.Track(wnd)
  local function open() uiMgr:OpenWindow('TaskWnd', true) end
  local function tell()
    local task = manager.CurrentTaskItem
    wnd:Show { tasks = { title = 'J' }, tracker = task and { title = Text(task.title) .. timeFor(task), steps = steps(task) } or false }
  end
  tell()
  wnd:Every(1, function()
    local task = manager.CurrentTaskItem
    if task and ends[task.id] then wnd:Show { tracker = { title = Text(task.title) .. timeFor(task) } } end
  end)
  for event, note in pairs { TaskEvent_TaskAccept_Tips = 'task.new', TaskEvent_TaskComplete_Tips = 'task.over' } do
    wnd:OnEvent(event, function(tips)
      News { title = Text(manager:GetTaskItemData(tonumber(tips.id)).title), note = Text(note) }
    end)
  end
  wnd:OnClick('tasks', open)
  wnd:OnKey('J', open)
  wnd:OnEvent('TaskWnd.OnTaskRefreshed', tell)
  wnd:OnEvent('Game_Language_Changed', tell)
end

return Quests
