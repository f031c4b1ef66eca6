-- The names and buffs of other players, above their heads.

local Show = require 'Show'
local Task = require 'Task'

local helper = CS.LockWndHelper.Instance
local buffData = CS.GameApp.Instance.GameData.BuffData

local harmful <const> = 2

local NamePlates = {}

-- Shows a unit's buffs on its plate.
function NamePlates.ShowBuffs(plate, id)
  local icons = {}
  for _, buff in pairs(buffData:GetUIBuffListByUnitID(id) or {}) do
    local config = buff.Config -- nil if the tables don't have this buff
    if config and config.BUFFicon ~= '' then
      table.insert(icons, { icon = config.BUFFicon, kind = config.Gainorloss == harmful and 'bad' or 'good' })
    end
  end
  Show.Values(plate, { buffs = icons })
end

-- Shows the names while the window is open, behind everything else in it.
function NamePlates.Show(wnd)
  local plates, units = {}, CS.GameApp.Instance.UnitManager

  local function removePlate(id)
    if not plates[id] then return end
    helper:RemoveOne(id, plates[id])
    plates[id]:Dispose()
    plates[id] = nil
  end

  local function showBuffs(id)
    if plates[id] then NamePlates.ShowBuffs(plates[id], id) end
  end

  local function addPlate(id)
    local unit = units:GetUnitByObjId(id)
    removePlate(id)
    if not unit or not unit.IsPlayer or id == units.UserObjId then return end
    local plate = CS.UIPackage.CreateObject('MainWnd', 'NamePlate')
    plate.Text = unit.Data.Name
    plate:GetChild('health').Visible = false
    plate.Touchable = false
    plate.Pivot, plate.PivotAsAnchor = CS.Vector2(0.5, 0.5), true -- so that the name, in the upper half, is above the head
    wnd.view:AddChildAt(plate, 0)
    helper:AddOne(id, plate)
    plates[id] = plate
    showBuffs(id)
  end

  for _, unit in pairs(units.UnitLst) do addPlate(unit.Data.UserObjId) end
  wnd:OnEvent('UnitBaseCreated', addPlate)
  wnd:OnEvent('OnUnitBaseDestroy', removePlate)
  wnd:OnEvent('UI_Buff_Add', function(buff) showBuffs(buff.UserObjId) end)
  wnd:OnEvent('UI_Buff_Remove', function(buff) showBuffs(buff.UserObjId) end)
  -- A timer of the window would run before units and the camera move, so the names would lag behind. Tasks run later.
  Task.Start(function()
    while not wnd.window.Disposed do
      helper:UpdatePos()
      Task.Wait(0)
    end
  end)
end

return NamePlates
