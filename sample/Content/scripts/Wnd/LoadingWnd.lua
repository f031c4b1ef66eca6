-- Shown while the world is loaded, with something worth knowing.

local Window = require 'Window'

local LoginFlow = require 'LoginFlow'
local Look = require 'Look'

local LoadingWnd = Window.Of 'Login'
LoadingWnd.outlivesLevels = true

-- How large a unit of the scene is among windows.
local unit <const> = 54

-- Newcomers read the hints in their order, the keys first. Then any of them may come.
local function nextHint()
  local hints, seen = {}, CS.Preferences.GetInt('HintsSeen', 0)
  for _, hint in pairs(CS.DBManager.Getinstance():GetResDBList('ResloadingtextList')) do table.insert(hints, hint) end
  CS.Preferences.Set('HintsSeen', math.min(seen + 1, #hints))
  return hints[seen + 1] or hints[math.random(#hints)]
end

function LoadingWnd:Init()
  -- It outlives the scene that the player leaves.
  self.figure = CS.SceneObject('hint')
  self.figure.Persistent = true
  local hint = nextHint()
  self:Tell(hint)

  -- The room that the player leaves takes the figure's pictures along.
  self:Hear('LevelMsg_ExitSceneComplete', function() self:Tell(hint) end)

  local place = self:Child 'picture'
  place:ShowSceneObject(self.figure, CS.Vector3(place.Width / 2, place.Height, 0), CS.Vector3(unit, unit, unit))
end

-- Each stage of the way in opens it again; the hint stays until the world is there.
function LoadingWnd:Shown() end

-- A hint's picture is named by its build and the animation that it plays. Hints about the player show his own role.
function LoadingWnd:Tell(hint)
  self:Child('hint'):SetText(hint.Text)
  local build, animation = hint.Picture:match('^(.+)/(.+)$')
  CS.UtilFunc.CreateJAnirender(self.figure, build, build)
  CS.UtilFunc.PlayAni(self.figure, animation, true)
  local role = build == 'player' and LoginFlow.Role()
  if role then Look.Dress(self.figure, role) end
end

function LoadingWnd:Gone()
  self.figure:Destroy()
  print 'The curtain is open'
end

return LoadingWnd
