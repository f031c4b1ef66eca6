-- Players with low sanity see eyes in the dark, and later shadows in the distance. LowSanity(window) shows them while
-- the window is open.

local Task = require 'Task'

local units = CS.GameApp.Instance.UnitManager

-- Seconds between two changes.
local pause <const> = 2.5

-- When the player has walked this far, the creatures are replaced by new ones.
local resetDistance <const> = 15

local anyUnit <const> = 0

-- Returns the component that manages these creatures. Nil while the player is sane.
local function findSanity()
  local me = units.Self
  return me and me.Alive and me.Component:GetComponent(CS.LowSanityComponent)
end

-- Adds a creature, or removes one.
local function updateCreatures(creatures, isDark, maximum, add)
  creatures:Update()
  if isDark and creatures.Count < maximum then add(creatures, units.Self.Skin.Position) else creatures:Remove() end
end

return function(wnd)
  local isRunning = false

  local function run()
    isRunning = true
    local sanity = findSanity()
    local x, z = 0, 0
    while sanity and not wnd.window.Disposed do
      local here = units.Self.Skin.Position
      if math.abs(here.X - x) + math.abs(here.Z - z) > resetDistance then
        sanity.Eyes:Destroy()
        sanity.ShadowWatchers:Destroy()
        x, z = here.X, here.Z
      end
      updateCreatures(sanity.Eyes, sanity.IsNight, sanity.MaxEyeCount, sanity.Eyes.AddEye)
      updateCreatures(sanity.ShadowWatchers, sanity.IsNight, sanity.MaxShadowWatcher, sanity.ShadowWatchers.AddShadowWatcher)
      Task.Wait(pause)
      sanity = findSanity()
    end
    isRunning = false
  end

  local function start()
    if not isRunning then Task.Start(run) end
  end

  wnd:OnProperty(anyUnit, CS.ValueType.PropSanityCurrent, start)
  start()
end
