-- The names and buffs of other players and of NPCs, above their heads. Those of NPCs have another colour.

local Show = require 'Show'
local Task = require 'Task'
local Text = require 'Text'

local helper = CS.LockWndHelper.Instance
local game = CS.GameApp.Instance
local buffData = game.GameData.BuffData

local harmful <const> = 2

-- The height of a name above a head.
local nameHeight <const> = 24

local NamePlates = {}

-- Returns the name above a unit's head, and whether it is an NPC. Nil if there is none.
local function nameOf(id)
  local unit = game.UnitManager:GetUnitByObjId(id)
  if not unit or id == game.UnitManager.UserObjId then return end
  if unit.IsPlayer then return unit.Data.Name end
  if unit.Component:GetComponent(CS.NPCComponent) then return Text(unit.Data.Name), true end
end

-- Keeps something above a unit's head, and above its name.
function NamePlates.AddAbove(id, part)
  part.Pivot, part.PivotAsAnchor = CS.Vector2(0.5, nameOf(id) and 1 + nameHeight / part.Height or 1), true
  helper:AddOne(id, part)
end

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
  local plates = {}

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
    removePlate(id)
    local name, isNpc = nameOf(id)
    if not name then return end
    local plate = CS.UIPackage.CreateObject('MainWnd', 'NamePlate')
    Show.Values(plate, { title = name, mood = isNpc and 'friend' or 'calm', health = false })
    plate.Touchable = false
    plate.Pivot, plate.PivotAsAnchor = CS.Vector2(0.5, 0.5), true -- so that the name, in the upper half, is above the head
    wnd.view:AddChildAt(plate, 0)
    helper:AddOne(id, plate)
    plates[id] = plate
    showBuffs(id)
  end

  local function addAll()
    for _, unit in pairs(game.UnitManager.UnitLst) do addPlate(unit.Data.UserObjId) end
  end

  addAll()
  wnd:OnEvent('Game_Language_Changed', addAll)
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
