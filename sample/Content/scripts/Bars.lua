-- How the player fares. Bars(window) shows it in the window's parts "health", "hunger" and "mind", now and whenever it changes.

local types = CS.ValueType

-- Which of the player's properties each bar shows, and which says how much there can be.
local bars = {
  health = { now = types.PropHealthCurrent, most = types.PropHealthMax },
  hunger = { now = types.PropHungerCurrent, most = types.PropHungerMax },
  mind = { now = types.PropSanityCurrent, most = types.PropSanityMax },
}

return function(window)
  local player = CS.GameApp.Instance.GameData.Self.PlayerSelf
  if not player then return end
  local properties = player.Data.Prop
  for name, bar in pairs(bars) do
    local function tell()
      local most = math.max(properties:GetPropUint(bar.most, 100), 1)
      window:Show { [name] = { properties:GetPropUint(bar.now, 0), most } }
    end
    window:HearProperty(properties.ObjId, bar.now, tell)
    window:HearProperty(properties.ObjId, bar.most, tell)
    tell()
  end
end
