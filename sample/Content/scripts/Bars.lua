-- The player's health, hunger and sanity. Bars(window) shows them in the window's parts "health", "hunger" and "mind" and keeps
-- them up to date.

local types = CS.ValueType

-- The player's property for each bar, and the one for its maximum.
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
    window:OnProperty(properties.ObjId, bar.now, tell)
    window:OnProperty(properties.ObjId, bar.most, tell)
    tell()
  end
end
