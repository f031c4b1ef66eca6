-- Rare weapons light up the edges of the screen while the player holds them. Weapons(window)

local Things = require 'Things'

-- The screen effect of each weapon.
local glows <const> = { goldenspear = 'WeaponLight' }

return function(wnd)
  local held

  local function look()
    local weapon = Things.Worn()[Things.weapon]
    local name = weapon and weapon.name
    if name == held then return end
    local screen = CS.GameApp.Instance.LevelManager.CameraCtrl.CameraEffect
    for thing, glow in pairs(glows) do
      if thing == name or thing == held then screen[glow] = thing == name end
    end
    held = name
  end

  Things.Follow(wnd, look)
  look()
end
