-- The looks of the people in the example data, as on the cards of characters.

local function card(role, hair, color, clothes, hat, beard)
  local worn = { { state = true, skin_id = hair }, { state = true, skin_id = clothes } }
  if hat then table.insert(worn, { state = true, skin_id = hat }) end
  if beard then table.insert(worn, { state = true, skin_id = beard }) end
  local R, G, B = table.unpack(color)
  return { mod_id = role, avatarstate = worn, avatarcolor = { { part = 1, R = R, G = G, B = B }, { part = 5, R = R, G = G, B = B } } }
end

local tousled <const>, braid <const>, curls <const> = 11, 12, 13
local tunic <const>, coat <const>, dungarees <const> = 71, 72, 73
local acorn <const>, bobble <const>, straw <const>, bushy <const> = 61, 62, 63, 51
local chestnut <const>, blond <const>, charcoal <const>, grey <const> =
  { 112, 66, 40 }, { 224, 170, 84 }, { 92, 74, 68 }, { 190, 184, 176 }

return {
  Wren = card(1, tousled, chestnut, tunic),
  Mirabel = card(2, braid, chestnut, dungarees),
  Odo = card(1, curls, grey, coat, straw, bushy),
  Barnaby = card(1, tousled, charcoal, coat, bobble),
  Tamsin = card(2, curls, blond, coat),
  Hesper = card(1, tousled, charcoal, tunic, nil, bushy),
  Fennimore = card(1, tousled, chestnut, tunic, acorn),
}
