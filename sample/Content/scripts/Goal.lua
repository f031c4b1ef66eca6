-- Where the task that the player follows leads next.

local game = CS.GameApp.Instance

local Goal = {}

-- The nearest thing of a kind, or where somebody of that name stands farther away.
local function find(target)
  if target == '' then return end
  local unit = CS.TaskTraceManager.Instance:FindNearest(target)
  if unit then return unit.Skin.Position end
  local known, place = game.NpcManager:TryGetNPCMiniMapPos(target)
  return known and CS.Vector3(place.x / 100, 0, place.y / 100) or nil
end

-- Places have no figure: a table has them by the task that leads there.
local function placeOf(task)
  local world = game.GameData.CurLevelData.CurPlayModel
  for _, row in pairs(CS.DBManager.Getinstance():GetResTask_traceList().dictTable) do
    if row.Taskid == tostring(task.id) and row.Worldtype == world then return CS.Vector3(row.Xpos, 0, row.Zpos) end
  end
end

-- A place in the world, or nothing. What grows at a friend's home isn't the guest's to gather.
function Goal.Place()
  if game.InteractionManager.IsFriendHome then return end
  local tasks = CS.TaskManager.Instance
  local task = tasks.CurrentTaskItem
  if not task or not tasks.IsTrack then return end
  return find(tasks.CurrentTargetID) or placeOf(task)
end

return Goal
