-- The next destination of the quest that the player follows.

local game = CS.GameApp.Instance

local Destination = {}

-- Returns the position of the nearest object of a kind. If none is near, the target may be an NPC on the map.
-- needsNpc: animals of the same kind don't count. The gloombell at home has quests, those in the valley don't.
local function findTarget(target, needsNpc)
  if target == '' then return end
  local unit = CS.TaskTraceManager.Instance:FindNearest(target)
  if unit and not (needsNpc and not unit.Component:GetComponent(CS.NPCComponent)) then return unit.Skin.Position end
  local isKnown, position = game.NpcManager:TryGetNPCMiniMapPos(target)
  return isKnown and CS.Vector3(position.x / 100, 0, position.y / 100) or nil
end

-- Some quests lead to a place without an object. A table has these places.
local function positionFromTable(task)
  local world = game.GameData.CurLevelData.CurPlayModel
  for _, row in pairs(CS.DBManager.Getinstance():GetResTask_traceList().dictTable) do
    if row.Taskid == tostring(task.id) and row.Worldtype == world then return CS.Vector3(row.Xpos, 0, row.Zpos) end
  end
end

-- Returns a position in the world, or nil. Guests can't gather anything at a friend's home, so they have no destination there.
function Destination.Position()
  if game.InteractionManager.IsFriendHome then return end
  local tasks = CS.TaskManager.Instance
  local task = tasks.CurrentTaskItem
  if not task or not tasks.IsTrack then return end
  return findTarget(tasks.CurrentTargetID, task.state == CS.TaskState.Complete) or positionFromTable(task)
end

return Destination
