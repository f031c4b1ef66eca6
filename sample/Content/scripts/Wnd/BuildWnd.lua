-- Building at home, with the buildings below and the world above. The chosen building follows the pointer until the player
-- places it. Existing buildings can be moved.

local Window = require 'Window'
local Bars = require 'Bars'
local Building = require 'Building'
local Items = require 'Items'
local Notices = require 'Notices'
local Show = require 'Show'
local Text = require 'Text'

local BuildWnd = Window.Of 'Build'

local game, stage, tables = CS.GameApp.Instance, CS.Stage.Instance, CS.DBManager.Getinstance()
local sight = CS.SquaredUnitManager.Instance

local eighthTurn <const>, halfTurn <const> = 45, 180

-- Colours for the building under the pointer. Red means that a click removes it.
local noColor <const>, highlightColor <const>, removeColor <const> = CS.Color(0, 0, 0, 0), CS.Color(0.3, 0.2, 0, 0), CS.Color(0.45, 0, 0, 0)
local floorColor <const> = CS.Color(0.9, 0.2, 0.1, 1) -- around a floor

-- The number of buildings that the list shows at once.
local piecesInView <const> = 7

-- The reasons why the server rejects a change, by its code.
local refusals <const> = { 'build.bad', 'build.lacking', 'build.nothing', 'build.full', 'build.unknown' }

local hints <const> = {
  { key = 'build.click', title = 'build.place' }, { key = 'R', title = 'build.turn' }, { key = 'Esc', title = 'build.back' },
  { key = 'Q X', title = 'build.around' },
}

local function map() return game.LevelManager.WorldMap end

local function mapBuild() return map().WorldMapManager.worldPainter.mapBuild end

-- A new building gets the rotation that the player last used for its kind. Buildings that stand in lines, such as fences, count as one
-- kind.
local function rotationKey(piece) return piece.inLine or piece.prefab end

function BuildWnd:Init()
  uiMgr:HideWndsExcept(self.name)
  self:OnPage('kind', 'pieces', function(kind) self:ShowPieces(kind) end)
  self:OnChoose('pieces', function(piece) self:PickUp(piece) end)
  for button, direction in pairs { before = -1, next = 1 } do
    self:OnEachClick(button, function()
      local pane = self:Child('pieces').ScrollPane
      pane:SetPosition(CS.Vector2(pane.PosX + direction * pane.ViewWidth, 0), true)
    end)
  end
  self:OnClick('level', function() uiMgr:OpenWindow('HomeLevelupWnd', true, Building.HomeLevelOffer()) end)
  self:OnEachClick('turn', function() self:Rotate(1) end)
  self:OnClick('remove', function() self:UseTool 'remove' end)
  self:OnClick('move', function() self:UseTool 'move' end)
  self:OnClick('look', function() self:UseTool 'look' end)
  self:OnClick('setting', function()
    self:Child('setting').Selected = false
    uiMgr:OpenWindow('HomeSettingWnd', true, {
      name = CS.HomeVisitorManager.Instance.HostHomeName, setting = Building.setting, visits = Building.visits,
    })
  end)
  self:OnClick('grid', function() CS.Preferences.Set('ShowBuildSlotSwitch', self:Child('grid').Selected and 1 or 0) end)
  self:OnKey('R', function() self:Rotate(1) end)
  self:CloseWith 'V'
  self:OnKey('Escape', function() self:GoBack() end)
  self:OnMessage('Server_Home_Build_Rsp', function(response) self:OnResponse(response) end)
  for _, news in ipairs {
    'Server_Home_Building_Bag', 'Server_Home_Level', 'Server_Homeprosper_Update', 'Server_UnLock_Home_Recipe_Rsp',
  } do
    self:OnMessage(news, function() self:Refresh() end)
  end
  -- Most changes, such as older food, don't affect what the player can pay for. New rows would swallow a click.
  Items.OnChange(self, function()
    local buildings = Building.Buildings()
    for kind, pieces in pairs(buildings) do
      for index, piece in ipairs(pieces) do
        local shown = self.pieces[kind] and self.pieces[kind][index]
        if not shown or shown.cost ~= piece.cost then return self:Refresh(buildings) end
      end
    end
  end)
  self:OnEvent('ClickBuildModleBuilding', function(unit) self:UseToolOn(unit) end)
  self.rotations = {}
end

-- If there is example data, the window only shows it, and the player can't build.
function BuildWnd:Shown(example)
  if example then return self:Draw(example) end
  if not game.LevelManager then return end
  self.placeHint = CS.UIPackage.CreateObject('Build', 'PlaceHint')
  self.placeHint.Touchable, self.placeHint.Visible = false, false
  self.view:AddChild(self.placeHint)
  self:UseTool 'move'
  self:Child('grid').Selected = CS.Preferences.GetInt 'ShowBuildSlotSwitch' == 1
  game:DispatchEvent('LevelMsg_OnHomeBuildModeChanged', true)
  self:OnWorldEvent('onClick', function(event) self:Click(event.InputEvent.Position) end)
  self:OnWorldEvent('onRightClick', function() self:PutBack() end)
  self:OnWorldEvent('onMouseWheel', function(event) self:Rotate(event.InputEvent.Wheel > 0 and 1 or -1) end)
  self:OnWorldEvent('onTouchBegin', function()
    if not self.piece then game:DispatchEvent 'LevelMsg_OnSceneTouchBegin' end
  end)
  self:Every(0, function() self:UpdatePreview() end)
  Bars(self)
  self:Draw { keys = self:Keys(), kind = 'houses', pieces = Building.Buildings(), level = Building.level }
end

-- Returns what the keys do with the building at the pointer.
function BuildWnd:Keys()
  local keys = {}
  for index, hint in ipairs(hints) do
    local mirrors = hint.title == 'build.turn' and self.piece and not self.piece.canRotate
    keys[index] = { key = Text(hint.key), title = Text(mirrors and 'build.mirror' or hint.title) }
  end
  return keys
end

function BuildWnd:Disposed()
  if self.placeHint then
    self:PutBack()
    self:Highlight(nil)
    game:DispatchEvent('LevelMsg_OnHomeBuildModeChanged', false)
  end
end

-- build: the keys, the buildings of each kind with their cost, the home's level, and in the example the player's condition
function BuildWnd:Draw(build)
  self.pieces = build.pieces
  self:DrawKeys(build.keys)
  self:Show { kind = build.kind }
  self:DrawLevel(build.level)
  self:ShowPieces(build.kind)
  self:Show(build.bars or {})
end

function BuildWnd:DrawKeys(keys)
  self:Fill('keys', keys, function(row, hint) Show.Values(row, { key = { title = hint.key }, title = hint.title }) end)
end

-- A click shows the next level, if there is one.
function BuildWnd:DrawLevel(level)
  self:Show { level = Text('home.level', level) }
  self:Child('level').Tooltips = Text('home.worth', Building.prosperity)
  self:Child('level').Enabled = tables:GetReshomelevel(level + 1) ~= nil
end

function BuildWnd:ShowPieces(kind)
  self:Fill('pieces', self.pieces[kind] or {}, function(row, piece)
    Show.Values(row, { title = piece.title, icon = piece.icon, cost = piece.cost, state = piece.state })
    row.Tooltips = piece.materials or ''
  end)
  local hasMore = #self.rows.pieces > piecesInView
  self:Show { before = hasMore, next = hasMore }
end

-- Each placed building changes the player's materials. After the last one that the player can pay for, nothing follows the pointer. The
-- last stored one may be of a kind that can't be built.
function BuildWnd:Refresh(buildings)
  self.pieces = buildings or Building.Buildings()
  self:DrawLevel(Building.level)
  local shownKind = self.view:GetController('kind').SelectedPage
  self:ShowPieces(shownKind)
  if not self.piece or self.piece.unit then return end
  for kind, pieces in pairs(self.pieces) do
    for index, piece in ipairs(pieces) do
      if piece.id == self.piece.id and piece.state ~= 'locked' and (self.piece.missing or not piece.missing) then
        if kind == shownKind then self:Child('pieces').SelectedIndex = index - 1 end
        self.piece = piece
        return
      end
    end
  end
  self:DropPiece()
end

-- Attaches a new or existing building to the pointer.
function BuildWnd:PickUp(piece)
  local selected = self:Child('pieces').SelectedIndex
  self:UseTool 'move' -- this clears the selection
  self:Child('pieces').SelectedIndex = selected
  if piece.state == 'locked' then
    self:Child('pieces').SelectedIndex = -1
    if piece.planOffer then uiMgr:OpenWindow('HomeLevelupWnd', true, piece.planOffer) end
    return
  end
  self:Highlight(nil)
  self.piece = piece
  self:DrawKeys(self:Keys())
end

-- Called in each frame.
function BuildWnd:UpdatePreview()
  if not self.piece then
    self:HighlightTarget()
  elseif not self.isWaiting and not stage.PointerOnUI then
    self:MovePreview(CS.Pointer.Position)
  end
end

-- Highlights what a click would act on.
function BuildWnd:HighlightTarget()
  local position = not stage.PointerOnUI and Building.GroundAt(CS.Pointer.Position) or nil
  local positionKey = position and position.X .. ' ' .. position.Z
  if positionKey == self.pointerPosition then return end
  self.pointerPosition = positionKey
  local unit = position and game.LevelManager:BuildingAt(position)
  self:Highlight(unit)
  if position and not unit and self:Child('remove').Selected then self.isFloorFramed = mapBuild():MarkFloor(position, floorColor) end
end

function BuildWnd:Highlight(unit)
  if self.isFloorFramed then mapBuild():StopDrawingArea() end
  self.isFloorFramed = false
  if unit == self.highlighted then return end
  if self.highlighted and self.highlighted.Alive then self.highlighted.Skin:SetAddColor(noColor) end
  if unit then unit.Skin:SetAddColor(self:Child('remove').Selected and removeColor or highlightColor) end
  self.highlighted = unit
end

function BuildWnd:MovePreview(at)
  local piece, position, build = self.piece, Building.GroundAt(at), mapBuild()
  build.Affordable = not piece.missing
  local isNew = not self.info
  self.info = piece.floor and map():DrawBuildArea(position, piece.prefab, '')
    or piece.plant and map():DrawPlantingArea(position, piece.prefab, piece.space, piece.pose, nil)
    or map():DrawBuildArea(position, piece.prefab, piece.space, true, piece.inLine, piece.pose, piece.unit) -- true has no effect
  local rotation = self.rotations[rotationKey(piece)]
  if isNew and rotation and not piece.unit then build:RotateTo(rotation) end
  local canPlace = self.info.canBuild and not piece.missing
  local text = piece.missing and Text('build.missing', piece.missing) or Text(canPlace and 'build.good' or 'build.bad')
  Building.ShowHint(self.placeHint, at, text, canPlace, self:Child('before').Y)
end

-- Escape undoes the latest choice. If nothing is chosen, it closes the window.
function BuildWnd:GoBack()
  if self.piece or not self:Child('move').Selected then self:UseTool 'move' else self:Close() end
end

-- Chooses whether a click moves a building, removes it or changes its look.
function BuildWnd:UseTool(tool)
  self:PutBack()
  for _, other in ipairs { 'move', 'remove', 'look' } do self:Child(other).Selected = other == tool end
end

function BuildWnd:Rotate(steps)
  self:Child('turn').Selected = false
  if not self.piece or not self.info then return end
  mapBuild():Rotate(steps * (self.piece.canRotate and eighthTurn or halfTurn))
  self:MovePreview(CS.Pointer.Position)
  self.rotations[rotationKey(self.piece)] = self.info.rotation
end

-- at: where the player has clicked. The pointer may have moved since.
function BuildWnd:Click(at)
  local piece = self.piece
  if not piece then
    local position = Building.GroundAt(at)
    if self:Child('remove').Selected and not game.LevelManager:BuildingAt(position) then return Building.RemoveFloor(position) end
    return game.LevelManager:ClickWorldPos(position)
  end
  if self.isWaiting then return end
  self:MovePreview(at)
  local info = self.info
  if not info.canBuild or piece.missing then return end
  if piece.unit then
    self.isWaiting = true
    Building.Move(piece.unit.Data.UserObjId, info)
  else
    Building.Place(piece, info)
  end
end

-- Picks up an existing building, removes it or changes its look.
function BuildWnd:UseToolOn(unit)
  if self:Child('remove').Selected then return Building.Store(unit.Data.UserObjId) end
  if self:Child('look').Selected then return Building.ChangeLook(unit) end
  local _, row = tables:GetReshomestructureList():GetResData(unit.Data.Prefab)
  if not row then return end
  local look = tables:GetReshomestructure_global(row.ID)
  self:PickUp {
    unit = unit, prefab = row.Structurename, pose = '', space = row.MinSpacing,
    inLine = Building.StandsInLine(look), canRotate = Building.CanRotate(look),
    oldPosition = unit.Skin.Position, oldRotation = unit.Data.Prop:GetPropUint(CS.ValueType.PropRotation, 0),
  }

  -- Keeps the building visible when it is carried far away.
  sight:OnInTerrainMode(unit.Data.UserObjId)
end

function BuildWnd:OnResponse(response)
  local wasWaiting = self.isWaiting
  self.isWaiting, self.pointerPosition = false, nil
  for _, results in pairs(response) do
    for _, result in ipairs(results) do
      if result.ret ~= 0 then return Notices.Show(Text(refusals[result.ret])) end
    end
  end
  if wasWaiting then self:DropPiece() end
end

function BuildWnd:DropPiece()
  self.piece, self.isWaiting, self.pointerPosition = nil, false, nil
  self.info, self.placeHint.Visible = nil, false
  map():HideBuildArea()
  self:Child('pieces').SelectedIndex = -1
  self:DrawKeys(self:Keys())
  sight:OnOutTerrainMode()
end

-- Returns a building that was picked up to its old position.
function BuildWnd:PutBack()
  local piece = self.piece
  if not piece then return end
  if piece.unit and piece.unit.Alive then
    piece.unit.Skin.Position = piece.oldPosition
    piece.unit.Data.Prop:SetPropUint(CS.ValueType.PropRotation, piece.oldRotation, true)
  end
  self:DropPiece()
end

return BuildWnd
