-- Rare weapons light up the edges of the screen while the player holds them. WeaponGlow(window)

local Items = require 'Items'

-- The screen effect of each weapon.
local glows <const> = { goldenspear = 'WeaponLight' }

return function(wnd)
  local held

  local function look()
    local weapon = Items.Worn()[Items.weapon]
    local name = weapon and weapon.name
    if name == held then return end
    local screen = CS.GameApp.Instance.LevelManager.CameraCtrl.CameraEffect
    for thing, glow in pairs(glows) do
      if thing == name or thing == held then screen[glow] = thing == name end
    end
    held = name
  end

  Items.Follow(wnd, look)
  look()
end
