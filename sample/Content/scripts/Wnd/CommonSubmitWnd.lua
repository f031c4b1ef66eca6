-- The player gives items to an NPC. Then the conversation continues.

local Window = require 'Window'
local Text = require 'Text'

local CommonSubmitWnd = Window.Of 'Talker'
CommonSubmitWnd.modal, CommonSubmitWnd.interrupts = true, true

local game = CS.GameApp.Instance

function CommonSubmitWnd:Init()
  self:OnClick('no', function() self:Close() end)
  local function give()
    local talk = self.talk
    self:Close()
    game:DispatchEvent('FUIMsg_CommonSubmitWnd_NPCSubmitTaskTalk', talk)
  end
  self:OnClick('yes', give)
  for _, key in ipairs { 'Enter', 'Space' } do self:OnKey(key, give) end
  self:OnEvent('FUIMsg_CommonSubmitWnd_NPCSubmitTask', function(talk) self:Draw(talk) end)
end

function CommonSubmitWnd:Draw(talk)
  self.talk = talk
  local task, things = game.TaskManager:GetTaskItemData(talk.Id), {}
  for _, target in pairs(task.taskTargetList) do
    table.insert(things, { icon = target.icon, title = ('%s × %d'):format(Text(target.description), target.para) })
  end
  self:Show { name = Text(task.title) }
  self:Fill('things', things)
end

return CommonSubmitWnd
