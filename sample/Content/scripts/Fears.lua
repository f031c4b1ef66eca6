-- Whoever loses his mind is stared at from the dark, and later watched by shadows from afar. Fears(window)

local Task = require 'Task'

local units = CS.GameApp.Instance.UnitManager

-- Seconds between two changes.
local pause <const> = 2.5

-- One more comes, or one goes.
local function change(creatures, isDark, most, add)
  creatures:Update()
  if isDark and creatures.Count < most then add(creatures, units.Self.Skin.Position) else creatures:Remove() end
end

return function(wnd)
  Task.Start(function()
    while not wnd.window.Disposed do
      local me = units.Self
      local mind = me and me.Alive and me.Component:GetComponent(CS.LowSanityComponent)
      if mind then
        change(mind.Eyes, mind.IsNight, mind.MaxEyeCount, mind.Eyes.AddEye)
        change(mind.ShadowWatchers, mind.IsNight, mind.MaxShadowWatcher, mind.ShadowWatchers.AddShadowWatcher)
      end
      Task.Wait(pause)
    end
  end)
end
