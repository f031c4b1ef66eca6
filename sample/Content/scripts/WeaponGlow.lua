-- Rare weapons light up the edges of the screen while the player holds them. WeaponGlow(window) switches this effect.

local Items = require 'Items'

-- The screen effect of each weapon.
local glows <const> = { goldenspear = 'WeaponLight' }

return function(wnd)
  local function updateGlow()
    local weapon, level = Items.Worn()[Items.weapon], CS.GameApp.Instance.LevelManager
    local camera = level and level.CameraCtrl
    if not camera then return end -- for example, if the window only shows example data
    local screen = camera.CameraEffect
    for name, glow in pairs(glows) do screen[glow] = weapon ~= nil and weapon.name == name end
  end

  Items.OnChange(wnd, updateGlow) -- the server also sends the items again in the next room of a dungeon, where all effects have ended
  updateGlow()
end
