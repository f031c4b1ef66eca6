-- The list of quests, and the details of the selected one.

local Window = require 'Window'
local Destination = require 'Destination'
local MapView = require 'MapView'
local Items = require 'Items'
local Net = require 'Net'
local Show = require 'Show'
local Quests = require 'Quests'
local Text = require 'Text'

local TaskWnd = Window.Of 'Task'
TaskWnd.modal = true

function TaskWnd:Init()
  self:Child 'tasks':SetVirtual() -- players finish hundreds of them
  self:OnPage('kind', 'tasks', function(kind) self:ShowTasks(kind) end)
  self:OnChoose('tasks', function(task) self:ShowTask(task) end)
  self:OnClick('follow', function()
    Quests.Follow(self.chosen.id)
    self:Draw(Quests.All())
  end)
  self:OnClick('show', function()
    local position = Destination.Position()
    self:Close()
    local map = uiMgr:OpenWindow('MapWnd', true)
    if position then map:ShowPosition(position) end -- somebody else may have taken the last one
  end)
  self:OnClick('take', function()
    self.taken = self.chosen.award
    Net.Send('Client_Get_Achieve_Reward_Req', { achieve_id = self.chosen.id })
  end)
  self:OnMessage('Server_Get_Achieve_Reward_Rsp', function(response)
    if response.ret == 0 then Items.ShowReceived(self.taken) end
  end)
  self:OnClick('ranks', function()
    self:Close()
    uiMgr:OpenWindow('RankWnd', true)
  end)
  self:OnEvent('TaskWnd.OnTaskRefreshed', function() self:Draw(Quests.All()) end)
  self:OnMessage('Server_Update_Achieve', function() self:Draw(Quests.All()) end)
end

function TaskWnd:Shown()
  self.chosen = {}
  self:Draw(Quests.All())
end

-- tasks: the lists "story", "achieved" and "done"
function TaskWnd:Draw(tasks)
  self.tasks = tasks
  self:ShowTasks(self.view:GetController('kind').SelectedPage)
end

-- Shows the quests of a kind. The selected one stays selected if it is among them; otherwise, the followed one or the first is.
function TaskWnd:ShowTasks(kind)
  local selected, followed
  for index, task in ipairs(self.tasks[kind] or {}) do
    if task.id and task.id == self.chosen.id then selected = index end
    if task.state == 'followed' then followed = index end
  end
  self:Fill('tasks', self.tasks[kind] or {}, function(row, task)
    Show.Values(row, { title = task.name, note = task.note, icon = task.icon, state = task.state })
  end)
  if #self.rows.tasks > 0 then
    self:Choose('tasks', selected or followed or 1)
  else
    self:ShowTask { story = kind == 'story' and Text 'task.none' or '', steps = {}, rewards = {} }
  end
end

-- The map only shows the way for the followed quest.
function TaskWnd:ShowTask(task)
  self.chosen = task
  self:Show {
    name = task.name or '', from = task.from or '', story = task.story or '', steps = task.steps,
    trouble = #task.rewards > 0, rewards = task.rewards, -- "trouble" is the heading of the rewards
    show = task.state == 'followed' and MapView.HasLand() and Destination.Position() ~= nil,
    follow = task.state == 'open' and task.mayFollow == true, take = task.take == true,
  }
end

return TaskWnd
