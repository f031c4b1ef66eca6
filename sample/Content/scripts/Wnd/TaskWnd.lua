-- What there is to do, and the task that is looked at.

local Window = require 'Window'
local Show = require 'Show'
local Tasks = require 'Tasks'

local TaskWnd = Window.Of 'Task'
TaskWnd.modal = true

function TaskWnd:Init()
  self:OnPage('kind', function(kind) self:List(kind) end)
  self:OnChoose('tasks', function(task) self:Read(task) end)
  self:OnClick('follow', function()
    Tasks.Follow(self.chosen.id)
    self:Draw(Tasks.All())
  end)
  self:Hear('TaskWnd.OnTaskRefreshed', function() self:Draw(Tasks.All()) end)
end

function TaskWnd:Shown()
  self:Draw(Tasks.All())
end

-- tasks: lists of them by their kind: "story", "daily", "done"
function TaskWnd:Draw(tasks)
  self.tasks = tasks
  self:List(self.view:GetController('kind').SelectedPage)
end

function TaskWnd:List(kind)
  self:Fill('tasks', self.tasks[kind] or {}, function(row, task)
    Show.Values(row, { title = task.name, note = task.note, icon = task.icon, state = task.state })
  end)
  if #self.rows.tasks > 0 then self:Choose('tasks', 1) end
end

function TaskWnd:Read(task)
  self.chosen = task
  self:Show { name = task.name, from = task.from, story = task.story, steps = task.steps, rewards = task.rewards }
end

return TaskWnd
