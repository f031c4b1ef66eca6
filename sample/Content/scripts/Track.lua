-- An arrow beside the player shows the way to what he has to do next. Track(window) keeps it there.

local Task = require 'Task'

local game, fairy = CS.GameApp.Instance, CS.FairyUtils

-- From the player's middle to the arrow, and how near one sees it for oneself; in units of the window and of the world.
local beside <const>, near <const> = 96, 4

-- The nearest thing of that kind, or where somebody of that name stands farther away.
local function find(target)
  if target == '' then return end
  local unit = game.BeginnerGuideManager:GetNearestPrefabByPrefab(target)
  if unit then return unit.Skin.Position end
  local known, place = game.NpcManager:TryGetNPCMiniMapPos(target)
  return known and CS.Vector3(place.x / 100, 0, place.y / 100) or nil
end

return function(wnd)
  local arrow = CS.UIPackage.CreateObject('MainWnd', 'Way')
  arrow.Touchable = false
  arrow.Visible = false
  arrow.Pivot, arrow.PivotAsAnchor = CS.Vector2(0.5, 0.5), true
  wnd.view:AddChildAt(arrow, 0)

  local goal
  wnd:Every(0.3, function() goal = find(game.TaskManager.CurrentTargetID) end)

  local function show()
    local player = game.UnitManager.Self
    if not goal or not player or not player.Alive then return false end
    local from = player.Skin.HalfHeadUpPosition
    local x, z = goal.X - from.X, goal.Z - from.Z
    if x * x + z * z < near * near then return false end
    local here = fairy.WorldPos2FuiPos(from)
    local way = math.atan(fairy.WorldPos2FuiPos(CS.Vector3(from.X + x, from.Y, from.Z + z)).Y - here.Y,
      fairy.WorldPos2FuiPos(CS.Vector3(from.X + x, from.Y, from.Z + z)).X - here.X)
    arrow:SetXY(here.X + math.cos(way) * beside, here.Y + math.sin(way) * beside)
    arrow.Rotation = math.deg(way)
    return true
  end

  Task.Start(function()
    while not wnd.window.Disposed do
      arrow.Visible = show()
      Task.Wait(0)
    end
  end)
end
