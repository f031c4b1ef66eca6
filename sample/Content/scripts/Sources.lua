-- The plants, rocks and animals that give each material.

local Sources = {}

local unitsByMaterial <const> = {
  twigs = { 'sapling', 'dead' },
  cutgrass = { 'grass', 'reeds' },
  flint = { 'flint', 'boulder-broken' },
  log = { 'fir', 'oak', 'dead' },
  stone = { 'boulder', 'boulder-broken' },
  gold = { 'ore' },
  flower = { 'flower' },
  mushroom = { 'mushroom', 'capcroak' },
  berries = { 'berrybush-full' },
  hide = { 'bramblehog', 'mossback' },
  feather = { 'barleytail', 'ivywing' },
  egg = { 'barleytail' },
  bone = { 'mossback', 'ivywing' },
  meat = { 'dockhare', 'bramblehog', 'mossback' },
  fish = { 'capcroak' },
}

-- Returns the position of a unit that gives the material, or nil if there is none near the player.
function Sources.Nearest(material)
  for _, kind in ipairs(unitsByMaterial[material] or {}) do
    local unit = CS.TaskTraceManager.Instance:FindNearest(kind)
    if unit then return unit.Skin.Position end
  end
end

return Sources
