-- Some NPCs have a quest for players who ask for one, and want to hear when it is done. NpcQuest(unit) returns what the player
-- can say about it, as TalkerWnd shows it. Nil for all other NPCs.

local Net = require 'Net'
local Text = require 'Text'

local states = CS.NPCPop.TaskStateE

-- The distance at which an NPC answers.
local earshot <const> = 8

local function hears(unit)
  local his, mine = unit.Skin.Position, CS.GameApp.Instance.UnitManager.Self.Skin.Position
  return (his.X - mine.X) ^ 2 + (his.Z - mine.Z) ^ 2 < earshot ^ 2
end

return function(unit)
  local friend = unit.Component:GetComponent(CS.NpcGracesTaskCheck)
  if not friend or not hears(unit) then return end
  local who = unit.Component:GetComponent(CS.NPCComponent).npcConfigId
  if friend.NpcState.taskState == states.Acceptable then
    return { title = Text 'favour.ask', icon = 'ui://Common/mark-tasks', act = function()
      Net.Send('Client_Get_Intimacy_Task_Req', { object_id = unit.Data.UserObjId, npc_id = who })
    end }
  elseif friend.NpcState.taskState == states.Complete then
    return { title = Text 'favour.give', icon = 'ui://Common/mark-done', act = function()
      Net.Send('Client_Submit_Intimacy_Task_Req', { task_id = friend.CompletedTaskId, npc_id = who })
    end }
  end
end
