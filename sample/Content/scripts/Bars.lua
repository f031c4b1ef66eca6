-- The player's health, hunger and sanity. Bars(window) shows them in the window's parts "health", "hunger" and "mind" and keeps
-- them up to date.

local types = CS.ValueType

-- The player's properties that contain the value and the maximum of each bar.
local bars = {
  health = { current = types.PropHealthCurrent, maximum = types.PropHealthMax },
  hunger = { current = types.PropHungerCurrent, maximum = types.PropHungerMax },
  mind = { current = types.PropSanityCurrent, maximum = types.PropSanityMax },
}

return function(window)
  local player = CS.GameApp.Instance.GameData.Self.PlayerSelf
  if not player then return end
  local id = player.Data.UserObjId
  for name, bar in pairs(bars) do
    local function update(change)
      local properties = change and change.Data or player.Data.Prop -- in each room of a dungeon, the player has new ones
      local maximum = math.max(properties:GetPropUint(bar.maximum, 100), 1)
      window:Show { [name] = { properties:GetPropUint(bar.current, 0), maximum } }
    end
    window:OnProperty(id, bar.current, update)
    window:OnProperty(id, bar.maximum, update)
    update()
  end
end
