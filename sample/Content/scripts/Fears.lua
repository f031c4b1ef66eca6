-- Whoever loses his mind in the dark is stared at. Fears(window)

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
  Task.Start(function()
    while not wnd.window.Disposed do
      Task.Wait(pause)
      change()
    end
  end)
end
