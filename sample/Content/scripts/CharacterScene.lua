-- The small scene in which players create or choose a character. When they choose another one, the ground turns: it carries the
-- old character away and the new one in. The scene is shown in a part of a window. Another part in front of it shows the effect
-- that hides a character while its look changes. "card" describes a character, as in Look.lua.

local Look = require 'Look'

local CharacterScene = {}

local scene = CS.RoleBgAnimation.Instance

-- The distance of the feet from the upper edge, as a fraction of the window's part, and the size of a unit of the scene in pixels.
local feetHeight <const>, scale <const> = 0.76, 62.6

-- New animations are played instead of those that are waiting, and interrupt the current one.
local replaceWaiting <const>, interruptCurrent <const> = 2, true

-- The depth of the effect that hides a character, in front of everything else.
local effectDepth <const> = -100

-- The directions of a figure, in the order of a turn to the left.
local directions <const> = {
  CS.ActorFaceEnum.FACING_DOWN, CS.ActorFaceEnum.FACING_LEFT, CS.ActorFaceEnum.FACING_UP, CS.ActorFaceEnum.FACING_RIGHT,
}

-- The look of the current character. The scene reads this table again when a new character has arrived.
local look = CS.UtilFunc.AvatarInfo()

local isArriving, direction = false, 0

CS.GameApp.Instance:AddEventListener('LockRoleChangeOp', function() isArriving = false end)

local function showObject(object, part, depth)
  part:ShowSceneObject(object, CS.Vector3(part.Width / 2, part.Height * feetHeight, depth), CS.Vector3(scale, scale, scale))
end

local function updateLook()
  scene:RefreshRoleAvatar(CS.Vector3.Zero, scene.roleScale, look)
end

-- pose: "idle1" for day, "idle2" for night
function CharacterScene.Open(part, card, pose)
  isArriving, direction = false, 0
  Look.CopyTo(look, card)
  scene.roleScale = CS.Vector3.One
  scene:InitBGAnimationPara(0, 0, 0, 1, 1, 1) -- the position and the scale
  updateLook()
  scene:PlayBgAvatarAnim({ pose }, look, nil)
  showObject(scene.bgAnimationGO, part, 0)
end

-- Destroys the scene immediately, because another window may show it in the same frame.
function CharacterScene.Close()
  scene.bgAnimationGO:DestroyNow()
  if scene.effectGo then scene.effectGo:DestroyNow() end
end

-- Another character arrives. If one is already arriving, its look changes on the way.
function CharacterScene.SwitchTo(card, pose)
  Look.CopyTo(look, card)
  if isArriving then
    updateLook()
    return
  end
  isArriving = true
  scene:PlayBgAvatarAnim({ 'turn', pose }, look, nil)
  CharacterScene.Turn(-direction)
  CS.UtilFunc.ChangeAvatarAnim(scene.GetPlayer:Get(CS.JAnimRender), { 'arrive', 'idle_loop' }, replaceWaiting, interruptCurrent)
end

-- The character changes its look behind an effect.
function CharacterScene.Transform(card, part)
  Look.CopyTo(look, card)
  updateLook()
  scene:PlayAnimOfChangeSex(0, 0, 0) -- at the position of the character
  if not part.Wrapper then showObject(scene.effectGo, part, effectDepth) end
end

-- Turns the character. step: 1 to the left, -1 to the right
function CharacterScene.Turn(step)
  direction = (direction + step) % #directions
  scene.GetPlayer:Get(CS.JAnimRender):UpdateFace(directions[direction + 1])
end

return CharacterScene
