-- The small world on which a role stands while it is made or chosen. When another one comes, the world turns: whoever was
-- there goes with it. It is shown in a place of a window, and what veils a role for a moment in one before it.

local Look = require 'Look'

local Stage = {}

local scene = CS.RoleBgAnimation.Instance

-- Where feet rest in a place, and how large a unit of the scene is there.
local ground <const>, unit <const> = 0.76, 62.6

-- Nearer than anything in the scene.
local inFront <const> = -100

-- The sides from which a role can be seen, in the order of a turn to the left.
local sides <const> = {
  CS.ActorFaceEnum.FACING_DOWN, CS.ActorFaceEnum.FACING_LEFT, CS.ActorFaceEnum.FACING_UP, CS.ActorFaceEnum.FACING_RIGHT,
}

-- Of who stands there or is just coming. The scene looks at it again when that one has come.
local look = CS.UtilFunc.AvatarInfo()

local turning, side = false, 0

CS.GameApp.Instance:AddEventListener('LockRoleChangeOp', function() turning = false end)

local function show(object, place, depth)
  place:ShowSceneObject(object, CS.Vector3(place.Width / 2, place.Height * ground, depth), CS.Vector3(unit, unit, unit))
end

local function dress()
  scene:RefreshRoleAvatar(CS.Vector3.Zero, scene.roleScale, look)
end

-- pose: "idle1" is the day, "idle2" the night.
function Stage.Open(place, card, pose)
  turning, side = false, 0
  Look.Describe(look, card)
  scene.roleScale = CS.Vector3.One
  scene:InitBGAnimationPara(0, 0, 0, 1, 1, 1)
  dress()
  scene:PlayBgAvatarAnim({ pose }, look, nil)
  show(scene.bgAnimationGO, place, 0)
end

-- At once: another window may show the scene in the same frame.
function Stage.Close()
  scene.bgAnimationGO:DestroyNow()
  if scene.effectGo then scene.effectGo:DestroyNow() end
end

-- Somebody else comes. Who is still coming changes on the way.
function Stage.Bring(card, pose)
  Look.Describe(look, card)
  if turning then
    dress()
    return
  end
  turning = true
  scene:PlayBgAvatarAnim({ 'turn', pose }, look, nil)
  Stage.Turn(-side)
  CS.UtilFunc.ChangeAvatarAnim(scene.GetPlayer:Get(CS.JAnimRender), { 'arrive', 'idle_loop' }, 2, true)
end

-- Who stands there becomes another, behind a veil.
function Stage.Transform(card, place)
  Look.Describe(look, card)
  dress()
  scene:PlayAnimOfChangeSex(0, 0, 0)
  if not place.Wrapper then show(scene.effectGo, place, inFront) end
end

-- Shows the role from another side.
function Stage.Turn(step)
  side = (side + step) % #sides
  scene.GetPlayer:Get(CS.JAnimRender):UpdateFace(sides[side + 1])
end

return Stage
