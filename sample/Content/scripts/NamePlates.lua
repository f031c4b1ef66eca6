-- The names of other players, over their heads.

local Task = require 'Task'

local helper = CS.LockWndHelper.Instance

local NamePlates = {}

-- Shows them in a window of the room, behind all else that is in it, for as long as it is open.
function NamePlates.Show(wnd)
  local plates, units = {}, CS.GameApp.Instance.UnitManager

  local function forget(id)
    if not plates[id] then return end
    helper:RemoveOne(id, plates[id])
    plates[id]:Dispose()
    plates[id] = nil
  end

  local function name(id)
    local unit = units:GetUnitByObjId(id)
    forget(id)
    if not unit or not unit.IsPlayer or id == units.UserObjId then return end
    local plate = CS.UIPackage.CreateObject('MainWnd', 'NamePlate')
    plate.Text = unit.Data.Name
    plate:GetChild('health').Visible = false
    plate.Touchable = false
    plate.Pivot, plate.PivotAsAnchor = CS.Vector2(0.5, 0.5), true -- the name is its upper half
    wnd.view:AddChildAt(plate, 0)
    helper:AddOne(id, plate)
    plates[id] = plate
  end

  for _, unit in pairs(units.UnitLst) do name(unit.Data.UserObjId) end
  wnd:Hear('UnitBaseCreated', name)
  wnd:Hear('OnUnitBaseDestroy', forget)
  -- By then units and camera have moved, which they haven't yet when the timers of windows run.
  Task.Start(function()
    while not wnd.window.Disposed do
      helper:UpdatePos()
      Task.Wait(0)
    end
  end)
end

return NamePlates
