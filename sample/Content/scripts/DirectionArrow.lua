-- An arrow beside the player that points to the next destination. DirectionArrow(window) keeps it up to date.

local Destination = require 'Destination'
local Task = require 'Task'

local game, trace = CS.GameApp.Instance, CS.TaskTraceManager.Instance

-- The distance between player and arrow on the screen, and the distance in the world at which the arrow disappears.
local arrowDistance <const>, hideDistance <const> = 96, 4

return function(wnd)
  local arrow = CS.UIPackage.CreateObject('MainWnd', 'Way')
  arrow.Touchable = false
  arrow.Visible = false
  arrow.Pivot, arrow.PivotAsAnchor = CS.Vector2(0.5, 0.5), true
  wnd.view:AddChildAt(arrow, 0)

  local goal
  wnd:Watch(0.3, function() goal = Destination.Position() end)

  local function moveArrow()
    local player = game.UnitManager.Self
    if not goal or not player or not player.Alive then return false end
    local _, x, y, _, squaredDistance = trace:GetTaskTargetIconAulerAngles(0, goal.X, goal.Y, goal.Z)
    if squaredDistance < hideDistance * hideDistance then return false end
    local position, angle = CS.FairyUtils.WorldPos2FuiPos(player.Skin.HalfHeadUpPosition), math.atan(-y, x)
    arrow:SetXY(position.X + math.cos(angle) * arrowDistance, position.Y + math.sin(angle) * arrowDistance)
    arrow.Rotation = math.deg(angle)
    return true
  end

  Task.Start(function()
    while not wnd.window.Disposed do
      arrow.Visible = moveArrow()
      Task.Wait(0)
    end
  end)
end
