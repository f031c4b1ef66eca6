-- Lets the player choose a place for an object, which follows the pointer until the player clicks. The character then walks there and
-- places the object.

local Window = require 'Window'
local Building = require 'Building'
local Show = require 'Show'
local Text = require 'Text'

local PlaceWnd = Window.Of 'Build'

local game, stage = CS.GameApp.Instance, CS.Stage.Instance

local hints <const> = { { key = 'build.click', title = 'build.place' }, { key = 'Esc', title = 'build.back' } }

function PlaceWnd:Init()
  uiMgr:HideWndsExcept(self.name)
  self:Fill('keys', hints, function(row, hint) Show.Values(row, { key = { title = Text(hint.key) }, title = Text(hint.title) }) end)
  self:OnWorldEvent('onClick', function(event) self:PlaceObject(event.InputEvent.Position) end)
  self:OnWorldEvent('onRightClick', function() self:Close() end)
  self:OnKey('Escape', function() self:Close() end)
  self:Every(0, function()
    if not stage.PointerOnUI then self:MovePreview(CS.Pointer.Position) end
  end)
end

-- The position that the player chose last.
local latestPosition

-- The character has arrived.
game:AddEventListener('GenerateItem.onBuildBegin', function(event)
  game.UnitManager.Self.State:OnHeroBuilding(event.Data, latestPosition)
end)

-- name: the object to place; source: { prefabName = 'chest' } for a recipe, { itemObjId = 7 } for an item in the bag
function PlaceWnd:Shown(name, source)
  self.look, self.source = { Building.PreviewOf(name) }, source
  game.LevelManager.WorldMap.WorldMapManager.worldPainter.mapBuild.Affordable = true
end

function PlaceWnd:Disposed()
  if game.LevelManager then game.LevelManager.WorldMap:HideBuildArea() end
end

function PlaceWnd:MovePreview(at)
  local figure, pose, space = table.unpack(self.look)
  local snapToGrid, isWall = true, false
  self.info = game.LevelManager.WorldMap:DrawBuildArea(Building.GroundAt(at), figure, space, snapToGrid, isWall, pose, nil)
  local canPlace = self.info.canBuild
  Building.ShowHint(self:Child 'hint', at, Text(canPlace and 'build.good' or 'build.bad'), canPlace)
end

function PlaceWnd:PlaceObject(at)
  self:MovePreview(at)
  if not self.info.canBuild then return end
  local request = CS.ClientLua_PathfindingReqInfoMsg()
  latestPosition = self.info.buildPos
  request.targetPos, request.Direction = latestPosition, self.info.rotation
  for name, value in pairs(self.source) do request[name] = value end
  self:Close()
  game:DispatchEvent('GenerateItem.gotoAndBuild', request)
end

return PlaceWnd
