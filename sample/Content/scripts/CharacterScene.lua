-- The small scene in which players create or choose a character. When another character comes, the ground turns and carries the
-- last one away. The scene is shown in a part of a window, and the effect that hides a changing character in another part in
-- front of it.

local Look = require 'Look'

local CharacterScene = {}

local scene = CS.RoleBgAnimation.Instance

-- The height of the feet in that part, and the size of a unit of the scene.
local ground <const>, unit <const> = 0.76, 62.6

-- In front of everything in the scene.
local inFront <const> = -100

-- The directions of a figure, in the order of a turn to the left.
local sides <const> = {
  CS.ActorFaceEnum.FACING_DOWN, CS.ActorFaceEnum.FACING_LEFT, CS.ActorFaceEnum.FACING_UP, CS.ActorFaceEnum.FACING_RIGHT,
}

-- The look of the current character. The scene reads it again when a new character has arrived.
local look = CS.UtilFunc.AvatarInfo()

local turning, side = false, 0

CS.GameApp.Instance:AddEventListener('LockRoleChangeOp', function() turning = false end)

local function show(object, place, depth)
  place:ShowSceneObject(object, CS.Vector3(place.Width / 2, place.Height * ground, depth), CS.Vector3(unit, unit, unit))
end

local function dress()
  scene:RefreshRoleAvatar(CS.Vector3.Zero, scene.roleScale, look)
end

-- pose: "idle1" for day, "idle2" for night
function CharacterScene.Open(place, card, pose)
  turning, side = false, 0
  Look.Describe(look, card)
  scene.roleScale = CS.Vector3.One
  scene:InitBGAnimationPara(0, 0, 0, 1, 1, 1)
  dress()
  scene:PlayBgAvatarAnim({ pose }, look, nil)
  show(scene.bgAnimationGO, place, 0)
end

-- Without a delay, because another window may show the scene in the same frame.
function CharacterScene.Close()
  scene.bgAnimationGO:DestroyNow()
  if scene.effectGo then scene.effectGo:DestroyNow() end
end

-- Another character arrives. If one is already arriving, its look changes on the way.
function CharacterScene.Bring(card, pose)
  Look.Describe(look, card)
  if turning then
    dress()
    return
  end
  turning = true
  scene:PlayBgAvatarAnim({ 'turn', pose }, look, nil)
  CharacterScene.Turn(-side)
  CS.UtilFunc.ChangeAvatarAnim(scene.GetPlayer:Get(CS.JAnimRender), { 'arrive', 'idle_loop' }, 2, true)
end

-- The character changes its look behind an effect.
function CharacterScene.Transform(card, place)
  Look.Describe(look, card)
  dress()
  scene:PlayAnimOfChangeSex(0, 0, 0)
  if not place.Wrapper then show(scene.effectGo, place, inFront) end
end

-- Turns the character. step: 1 to the left, -1 to the right
function CharacterScene.Turn(step)
  side = (side + step) % #sides
  scene.GetPlayer:Get(CS.JAnimRender):UpdateFace(sides[side + 1])
end

return CharacterScene
