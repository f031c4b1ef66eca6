-- The people in the example data, as cards that describe their look (see Look.lua).

local man <const>, woman <const> = 1, 2
local hairPart <const>, beardPart <const> = 1, 5

local function card(role, hair, color, clothes, hat, beard)
  local worn = { { state = true, skin_id = hair }, { state = true, skin_id = clothes } }
  if hat then table.insert(worn, { state = true, skin_id = hat }) end
  if beard then table.insert(worn, { state = true, skin_id = beard }) end
  local R, G, B = table.unpack(color)
  return {
    mod_id = role, avatarstate = worn,
    avatarcolor = { { part = hairPart, R = R, G = G, B = B }, { part = beardPart, R = R, G = G, B = B } },
  }
end

local tousled <const>, braid <const>, curls <const> = 11, 12, 13
local tunic <const>, coat <const>, dungarees <const> = 71, 72, 73
local acorn <const>, bobble <const>, straw <const> = 61, 62, 63 -- hats
local bushy <const> = 51 -- a beard
local chestnut <const>, blond <const>, charcoal <const>, grey <const> =
  { 112, 66, 40 }, { 224, 170, 84 }, { 92, 74, 68 }, { 190, 184, 176 }

return {
  Wren = card(man, tousled, chestnut, tunic),
  Mirabel = card(woman, braid, chestnut, dungarees),
  Odo = card(man, curls, grey, coat, straw, bushy),
  Barnaby = card(man, tousled, charcoal, coat, bobble),
  Tamsin = card(woman, curls, blond, coat),
  Hesper = card(man, tousled, charcoal, tunic, nil, bushy),
  Fennimore = card(man, tousled, chestnut, tunic, acorn),
}
