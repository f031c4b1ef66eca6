-- Rare weapons light up the edges of the screen while the player holds them. WeaponGlow(window) switches this effect.

local Items = require 'Items'

-- The screen effect of each weapon.
local glows <const> = { goldenspear = 'WeaponLight' }

return function(wnd)
  local shownWeapon

  local function updateGlow()
    local weapon = Items.Worn()[Items.weapon]
    local name = weapon and weapon.name
    if name == shownWeapon then return end
    local screen = CS.GameApp.Instance.LevelManager.CameraCtrl.CameraEffect
    for weaponName, glow in pairs(glows) do
      if weaponName == name or weaponName == shownWeapon then screen[glow] = weaponName == name end
    end
    shownWeapon = name
  end

  Items.OnChange(wnd, updateGlow)
  updateGlow()
end
