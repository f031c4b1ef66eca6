-- Marks the targets of the buttons in the world: objects in reach have a faint mark at their feet, the one that Space would use has a
-- clear one and is highlighted, and the current enemy has a ring and a health bar with its buffs. TargetMarks(window) shows this
-- behind everything else in the window.

local NamePlates = require 'NamePlates'
local Show = require 'Show'
local Task = require 'Task'

local game, helper = CS.GameApp.Instance, CS.LockWndHelper.Instance

return function(wnd)
  local actions, units = game.InteractionManager, game.UnitManager
  local target, enemy = 0, 0
  local ring, healthBar

  local function highlight(id, isOn)
    local unit = units:GetUnitByObjId(id)
    if unit and unit.Skin then unit.Skin:ShowHighlight(isOn) end
  end

  local function createMark(name, x, y)
    local mark = CS.UIPackage.CreateObject('MainWnd', name)
    mark.Touchable = false
    mark.Pivot, mark.PivotAsAnchor = CS.Vector2(x, y), true
    return wnd.view:AddChildAt(mark, 0)
  end

  local marks = {} -- the marks, by the ids of their units

  local function isBehindOther(id)
    local unit = units:GetUnitByObjId(id)
    local other = unit and unit.Skin and units:GetSeen(unit.Skin.Position)
    return other and other.Data.UserObjId ~= id and other:GetCameraPosition().Z < unit:GetCameraPosition().Z
  end

  -- Marks are drawn above the world. Without this, the mark of something behind a player or a tree would cover them.
  local function hideCovered()
    for id, mark in pairs(marks) do mark.Alpha = isBehindOther(id) and 0 or 1 end
    for _, unit in pairs(units.UnitLst) do
      if unit.IsPlayer and unit.Skin then
        local head, feet = CS.FairyUtils.WorldPos2FuiPos(unit.Skin.HeadUpPosition), CS.FairyUtils.WorldPos2FuiPos(unit.Skin.Position)
        for _, mark in pairs(marks) do
          if mark.Y + mark.Height > head.Y and mark.Y < feet.Y and math.abs(mark.X - feet.X) < (feet.Y - head.Y) / 3 then mark.Alpha = 0 end
        end
      end
    end
  end

  -- Players have no mark, because they have a name plate.
  local function markTargets()
    local targetsInReach = {}
    local count = wnd.window.Visible and actions.PreSelectionCount or 0
    for index = 0, count - 1 do
      local info = actions:GetPreSelectionInfo(index)
      local id = info and info.targetObjId
      if id and id ~= enemy and not units:GetUnitByObjId(id).IsPlayer then
        targetsInReach[id] = true
        if not marks[id] then
          marks[id] = createMark('InReach', 0.5, 0)
          helper:AddAtFeet(id, marks[id])
        end
        marks[id]:GetController('state').SelectedPage = id == target and 'ready' or 'other'
      end
    end
    for id, mark in pairs(marks) do
      if not targetsInReach[id] then
        helper:RemoveOne(id, mark)
        mark:Dispose()
        marks[id] = nil
      end
    end
    hideCovered()
  end

  local function updateHealth(info)
    if info.targetObjId ~= enemy or not healthBar then return end
    Show.Values(healthBar, { health = info.propHealthMax > 0 and { info.propHealthCurrent, info.propHealthMax } })
  end

  local function setEnemy(id)
    for _, mark in ipairs { ring, healthBar } do
      helper:RemoveOne(enemy, mark)
      mark:Dispose()
    end
    enemy, ring, healthBar = id, nil, nil
    local info = actions:GetLockedInfo()
    if not info then return end
    ring = createMark('LockedOn', 0.5, 0.4)
    helper:AddAtFeet(id, ring)
    if units:GetUnitByObjId(id).Data.IsBoss then return end -- bosses have a bar of their own
    healthBar = createMark('NamePlate', 0.5, 1)
    helper:AddOne(id, healthBar)
    healthBar:SetText(units:GetUnitByObjId(id).Data.Name)
    Show.Values(healthBar, { mood = 'foe' })
    updateHealth(info)
    NamePlates.ShowBuffs(healthBar, id)
  end

  local function updateBuffs(buff)
    if buff.UserObjId == enemy and healthBar then NamePlates.ShowBuffs(healthBar, enemy) end
  end

  wnd:Watch(0.2, markTargets)
  wnd:OnEvent('MainWnd.onSetLockInfo', updateHealth)
  wnd:OnEvent('UI_Buff_Add', updateBuffs)
  wnd:OnEvent('UI_Buff_Remove', updateBuffs)
  Task.Start(function()
    while not wnd.window.Disposed do
      local nextTarget = wnd.window.Visible and actions:GetTargetID(CS.InteractionManager.MainButton) or 0
      if nextTarget ~= target then
        highlight(target, false)
        highlight(nextTarget, true)
        target = nextTarget
      end
      if actions.CurrentLockObjectID ~= enemy then setEnemy(actions.CurrentLockObjectID) end
      Task.Wait(0)
    end
  end)
end
