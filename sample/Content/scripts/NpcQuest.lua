-- Some NPCs give a quest to players who ask for one. When the quest is done, players have to report it to the NPC.
-- NpcQuest(unit) returns what the player can say about the quest now, as a reply for TalkerWnd. Nil if the NPC has no quest.

local Net = require 'Net'
local Text = require 'Text'

local states = CS.NPCPop.TaskStateE

-- The distance at which an NPC answers.
local maxDistance <const> = 8

local function isNear(unit)
  local npcPosition, playerPosition = unit.Skin.Position, CS.GameApp.Instance.UnitManager.Self.Skin.Position
  return (npcPosition.X - playerPosition.X) ^ 2 + (npcPosition.Z - playerPosition.Z) ^ 2 < maxDistance ^ 2
end

return function(unit)
  local quest = unit.Component:GetComponent(CS.NpcGracesTaskCheck)
  if not quest or not isNear(unit) then return end
  local npcId = unit.Component:GetComponent(CS.NPCComponent).npcConfigId
  if quest.NpcState.taskState == states.Acceptable then
    return { title = Text 'favour.ask', icon = 'ui://Common/mark-tasks', act = function()
      Net.Send('Client_Get_Intimacy_Task_Req', { object_id = unit.Data.UserObjId, npc_id = npcId })
    end }
  elseif quest.NpcState.taskState == states.Complete then
    return { title = Text 'favour.give', icon = 'ui://Common/mark-done', act = function()
      Net.Send('Client_Submit_Intimacy_Task_Req', { task_id = quest.CompletedTaskId, npc_id = npcId })
    end }
  end
end
