-- The health of a nearby boss. Bosses(window) shows it in the window's part "boss". Large animals in the valley count as bosses
-- only once they are hurt.

local Text = require 'Text'

local game, types = CS.GameApp.Instance, CS.ValueType

-- The distance at which the game reports bosses, squared.
local sight <const> = 400

return function(wnd)
  local boss

  local function tell()
    if not boss then return end
    local state = boss.Data.Prop
    local health, most = state:GetPropUint(types.PropHealthCurrent, 0), math.max(state:GetPropUint(types.PropHealthMax, 1), 1)
    if health == most and game.LevelManager.LevelType == CS.LevelTypeE.common then return wnd:Show { boss = false } end
    wnd:Show { boss = { title = Text(boss.Data.Name), health = { health, most } } }
  end

  local function forget()
    boss = nil
    wnd:Show { boss = false }
  end

  wnd:OnEvent('MainWnd.NearBossInfo', function(unit)
    boss = unit
    tell()
  end)
  wnd:OnEvent('MainWnd.FarBossInfo', function(unit)
    if unit == boss then forget() end
  end)
  wnd:OnEvent('OnUnitBaseDestroy', function(id)
    if boss and boss.Data.UserObjId == id then forget() end
  end)
  wnd:OnProperty(0, types.PropHealthCurrent, tell)

  -- The boss may have been there before the window.
  for _, unit in pairs(game.UnitManager.UnitLst) do
    if unit.Data.IsBoss and unit.SqrLengthWithHost < sight then boss = unit end
  end
  tell()
end
