-- Marks the targets of the buttons in the world: objects in reach have a mark at their feet, the one that Space would use is
-- highlighted, and the current enemy has a ring and a health bar. TargetMarks(window) shows this behind everything else in the
-- window.

local Show = require 'Show'
local Task = require 'Task'

local game, helper = CS.GameApp.Instance, CS.LockWndHelper.Instance

local mainButton <const> = 2

return function(wnd)
  local actions, units = game.InteractionManager, game.UnitManager
  local thing, foe = 0, 0
  local ring, plate

  local function shine(id, on)
    local unit = units:GetUnitByObjId(id)
    if unit and unit.Skin then unit.Skin:ShowHighlight(on) end
  end

  local function make(name, x, y)
    local mark = CS.UIPackage.CreateObject('MainWnd', name)
    mark.Touchable = false
    mark.Pivot, mark.PivotAsAnchor = CS.Vector2(x, y), true
    return wnd.view:AddChildAt(mark, 0)
  end

  local reach = {} -- the marks, by the ids of their units

  local function isBehindOther(id)
    local unit = units:GetUnitByObjId(id)
    local other = unit and unit.Skin and units:getTouchedObjectByPosition(unit.Skin.Position)
    return other and other.Data.UserObjId ~= id and other:GetCameraPosition().Z < unit:GetCameraPosition().Z
  end

  -- Marks are drawn above the world. Without this, the mark of something behind a player or a tree would cover them.
  local function hideCovered()
    for id, mark in pairs(reach) do mark.Alpha = isBehindOther(id) and 0 or 1 end
    for _, unit in pairs(units.UnitLst) do
      if unit.IsPlayer and unit.Skin then
        local head, feet = CS.FairyUtils.WorldPos2FuiPos(unit.Skin.HeadUpPosition), CS.FairyUtils.WorldPos2FuiPos(unit.Skin.Position)
        for _, mark in pairs(reach) do
          if mark.Y + mark.Height > head.Y and mark.Y < feet.Y and math.abs(mark.X - feet.X) < (feet.Y - head.Y) / 3 then mark.Alpha = 0 end
        end
      end
    end
  end

  -- Players have no mark, because they have a name plate.
  local function markReach()
    local there = {}
    for place = 0, wnd.window.Visible and actions.PreSelectionCount - 1 or -1 do
      local about = actions:GetPreSelectionInfo(place)
      local id = about and about.targetObjId
      if id and id ~= foe and not units:GetUnitByObjId(id).IsPlayer then
        there[id] = true
        if not reach[id] then
          reach[id] = make('InReach', 0.5, 0)
          helper:AddAtFeet(id, reach[id])
        end
        reach[id]:GetController('state').SelectedPage = about.GrayName and 'other' or 'ready'
      end
    end
    for id, mark in pairs(reach) do
      if not there[id] then
        helper:RemoveOne(id, mark)
        mark:Dispose()
        reach[id] = nil
      end
    end
    hideCovered()
  end

  local function tellHealth(about)
    if about.targetObjId ~= foe or not plate then return end
    Show.Values(plate, {
      title = about.name, mood = 'foe',
      health = about.propHealthMax > 0 and { about.propHealthCurrent, about.propHealthMax },
    })
  end

  local function fight(id)
    for _, mark in ipairs { ring, plate } do
      helper:RemoveOne(foe, mark)
      mark:Dispose()
    end
    foe, ring, plate = id, nil, nil
    local about = actions:GetLockedInfo()
    if not about then return end
    ring = make('LockedOn', 0.5, 0.4)
    helper:AddAtFeet(id, ring)
    if units:GetUnitByObjId(id).Data.IsBoss then return end -- bosses have a bar of their own
    plate = make('NamePlate', 0.5, 1)
    helper:AddOne(id, plate)
    tellHealth(about)
  end

  wnd:Watch(0.2, markReach)
  wnd:OnEvent('MainWnd.onSetLockInfo', tellHealth)
  Task.Start(function()
    while not wnd.window.Disposed do
      local likely = wnd.window.Visible and actions:GetTargetID(mainButton) or 0
      if likely ~= thing then
        shine(thing, false)
        shine(likely, true)
        thing = likely
      end
      if actions.CurrentLockObjectID ~= foe then fight(actions.CurrentLockObjectID) end
      Task.Wait(0)
    end
  end)
end
