-- Players with low sanity see eyes in the dark, and later shadows in the distance. LowSanity(window)

local Task = require 'Task'

local units = CS.GameApp.Instance.UnitManager

-- Seconds between two changes.
local pause <const> = 2.5

-- After this distance, the old ones disappear and new ones come.
local far <const> = 15

-- Returns nil while the player is sane.
local function findMind()
  local me = units.Self
  return me and me.Alive and me.Component:GetComponent(CS.LowSanityComponent)
end

-- Adds a creature, or removes one.
local function change(creatures, isDark, most, add)
  creatures:Update()
  if isDark and creatures.Count < most then add(creatures, units.Self.Skin.Position) else creatures:Remove() end
end

return function(wnd)
  local haunted = false

  local function haunt()
    haunted = true
    Task.Wait(0) -- the game handles the change after the scripts
    local mind = findMind()
    local x, z = 0, 0
    while mind and not wnd.window.Disposed do
      local here = units.Self.Skin.Position
      if math.abs(here.X - x) + math.abs(here.Z - z) > far then
        mind.Eyes:Destroy()
        mind.ShadowWatchers:Destroy()
        x, z = here.X, here.Z
      end
      change(mind.Eyes, mind.IsNight, mind.MaxEyeCount, mind.Eyes.AddEye)
      change(mind.ShadowWatchers, mind.IsNight, mind.MaxShadowWatcher, mind.ShadowWatchers.AddShadowWatcher)
      Task.Wait(pause)
      mind = findMind()
    end
    haunted = false
  end

  local function begin()
    if not haunted then Task.Start(haunt) end
  end

  wnd:OnProperty(0, CS.ValueType.PropSanityCurrent, begin)
  begin()
end
