-- Whoever has lost his mind is stared at from the dark. Fears(window)

local Task = require 'Task'

local units = CS.GameApp.Instance.UnitManager

-- Seconds between two changes.
local pause <const> = 2.5

local function change()
  local me = units.Self
  local mind = me and me.Alive and me.Component:GetComponent(CS.LowSanityComponent)
  if not mind then return end
  local eyes = mind.Eyes
  eyes:Update()
  if mind.IsNight and eyes.Count < mind.MaxEyeCount then
    eyes:AddEye(me.Skin.Position)
  else
    eyes:Remove()
  end
end

return function(wnd)
  local lost = false
  wnd:Hear('FUIMsg_OnLowSanityEffectChange', function(now)
    local begins = now and not lost
    lost = now
    if begins then
      Task.Start(function()
        while lost and not wnd.window.Disposed do
          change()
          Task.Wait(pause)
        end
      end)
    end
  end)
end
