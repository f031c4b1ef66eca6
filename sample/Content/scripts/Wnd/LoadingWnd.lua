-- Shown while the world is loading, with a hint.

local Window = require 'Window'

local LoginFlow = require 'LoginFlow'
local Look = require 'Look'

local LoadingWnd = Window.Of 'Login'
LoadingWnd.outlivesLevels = true

-- The scale of the figure.
local pixelsPerUnit <const> = 54

-- New players get the hints in order, starting with those about the keyboard. Later, they are random.
local function nextHint()
  local hints, seen = {}, CS.Preferences.GetInt('HintsSeen', 0)
  for _, hint in pairs(CS.DBManager.Getinstance():GetResDBList('ResloadingtextList')) do table.insert(hints, hint) end
  CS.Preferences.Set('HintsSeen', math.min(seen + 1, #hints))
  return hints[seen + 1] or hints[math.random(#hints)]
end

function LoadingWnd:Init()
  -- The window stays open while the scene changes.
  self.figure = CS.SceneObject('hint')
  self.figure.Persistent = true
  local hint = nextHint()
  self:ShowHint(hint)

  -- The images of the figure are unloaded with the old room.
  self:OnEvent('LevelMsg_ExitSceneComplete', function() self:ShowHint(hint) end)

  local part = self:Child 'picture'
  part:ShowSceneObject(self.figure, CS.Vector3(part.Width / 2, part.Height, 0), CS.Vector3(pixelsPerUnit, pixelsPerUnit, pixelsPerUnit))
end

-- Several stages of the login open this window again. It doesn't redraw itself then, so the hint stays the same.
function LoadingWnd:Shown() end

-- The picture of a hint is the name of a figure and its animation. For hints about the player, it is the player's own
-- character.
function LoadingWnd:ShowHint(hint)
  self:Child('hint'):SetText(hint.Text)
  local build, animation = hint.Picture:match('^(.+)/(.+)$')
  CS.UtilFunc.CreateJAnirender(self.figure, build, build)
  CS.UtilFunc.PlayAni(self.figure, animation, true)
  local role = build == 'player' and LoginFlow.CurrentRole()
  if role then Look.Dress(self.figure, role) end
end

function LoadingWnd:Disposed()
  self.figure:Destroy()
  print 'The world is visible' -- .ci/steps waits for this line in the log
end

return LoadingWnd
