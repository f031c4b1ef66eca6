-- Shown while the world is loaded, with something worth knowing.

local Window = require 'Window'

local LoadingWnd = Window.Of 'Login'
LoadingWnd.outlivesLevels = true

-- How large a unit of the scene is among windows.
local unit <const> = 62

function LoadingWnd:Init()
  -- It outlives the scene that the player leaves.
  self.figure = CS.SceneObject('hint')
  self.figure.Persistent = true

  local hints = {}
  for _, hint in pairs(CS.DBManager.Getinstance():GetResDBList('ResloadingtextList')) do table.insert(hints, hint) end
  self:Tell(hints[math.random(#hints)])
  local place = self:Child 'picture'
  place:ShowSceneObject(self.figure, CS.Vector3(place.Width / 2, place.Height, 0), CS.Vector3(unit, unit, unit))
end

-- A hint's picture is named by its build and the animation that it plays.
function LoadingWnd:Tell(hint)
  self:Child('hint'):SetText(hint.Text)
  local build, animation = hint.Picture:match('^(.+)/(.+)$')
  CS.UtilFunc.CreateJAnirender(self.figure, build, build)
  CS.UtilFunc.PlayAni(self.figure, animation, true)
end

function LoadingWnd:Gone()
  self.figure:Destroy()
end

return LoadingWnd
