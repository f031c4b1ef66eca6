-- The health of a nearby boss. Bosses(window) shows it in the window's part "boss". Large animals in the valley count as bosses
-- only once they are hurt.

local Text = require 'Text'

local game, types = CS.GameApp.Instance, CS.ValueType

-- The game reports bosses within this distance.
local squaredReportDistance <const> = 400

return function(wnd)
  local boss

  local function hide()
    boss = nil
    wnd:Show { boss = false }
  end

  local function updateHealth()
    if not boss then return end
    if not boss.Alive then return hide() end
    local properties = boss.Data.Prop
    local health, maximum = properties:GetPropUint(types.PropHealthCurrent, 0), math.max(properties:GetPropUint(types.PropHealthMax, 1), 1)
    if health == maximum and game.LevelManager.LevelType == CS.LevelTypeE.common then return wnd:Show { boss = false } end
    wnd:Show { boss = { title = Text(boss.Data.Name), health = { health, maximum } } }
  end

  wnd:OnEvent('MainWnd.NearBossInfo', function(unit)
    boss = unit
    updateHealth()
  end)
  wnd:OnEvent('MainWnd.FarBossInfo', function(unit)
    if unit == boss then hide() end
  end)
  wnd:OnEvent('OnUnitBaseDestroy', function(id)
    if boss and (not boss.Alive or boss.Data.UserObjId == id) then hide() end
  end)
  wnd:OnProperty(0, types.PropHealthCurrent, updateHealth)
  wnd:OnEvent('Game_Language_Changed', updateHealth)

  -- The boss may have been there before the window.
  for _, unit in pairs(game.UnitManager.UnitLst) do
    if unit.Data.IsBoss and unit.SqrLengthWithHost < squaredReportDistance then boss = unit end
  end
  updateHealth()
end
