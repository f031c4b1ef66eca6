-- The small map in the corner of the main window. The mouse wheel zooms. A click or the key M opens the large map.

local MapView = require 'MapView'
local MapSigns = require 'MapSigns'
local Notices = require 'Notices'
local Show = require 'Show'
local Text = require 'Text'

local landRadius <const> = 360 -- the radius of the visible land at scale 1, in the map's units
local redrawDistance <const> = 2 -- the distance after which the land is drawn again
local radius <const> = 62 -- the radius of the round map on the screen

return function(wnd)
  local minimap = wnd:Child 'minimap'
  local land, cover, list, playerArrow =
    minimap:GetChild 'land', minimap:GetChild 'cover', minimap:GetChild 'signs.signs', minimap:GetChild 'signs.player'
  local drawnPosition, signs

  local function cropTexture(picture, center, visibleRadius)
    return CS.UITexture(picture, CS.Rect(center.X - visibleRadius, center.Y - visibleRadius, 2 * visibleRadius, 2 * visibleRadius))
  end

  local function placeSign(part, sign, playerPosition, visibleRadius)
    local mapPosition = MapSigns.PositionOf(sign)
    part.Visible = mapPosition ~= nil
    if not mapPosition then return end
    local x, y = MapView.ToScreen(mapPosition, radius / visibleRadius)
    local middleX, middleY = MapView.ToScreen(playerPosition, radius / visibleRadius)
    x, y = x - middleX, y - middleY
    local relativeDistance = math.sqrt(x * x + y * y) / (radius - part.Width / 2)
    if relativeDistance > 1 then
      part.Visible = sign.kind.guides == true
      x, y = x / relativeDistance, y / relativeDistance
    end
    part:SetXY(radius + x - part.Width / 2, radius + y - part.Height / 2)
  end

  local function draw()
    local playerPosition = MapView.HasLand() and MapView.PlayerPosition()
    if not playerPosition then return end
    local map = MapView.Current()
    minimap.Visible = true
    local visibleRadius = landRadius / map.Scale
    land.Rotation = MapView.Rotation()
    cover.Rotation = land.Rotation
    playerArrow.Rotation = MapView.PlayerDirection()
    if not signs then
      signs = {}
      for _, sign in ipairs(MapSigns.All()) do
        if sign.kind then table.insert(signs, sign) end
      end
      Show.Rows(list, signs, function(part, sign) part.Icon = sign.picture end)
    end
    map:RefreshAllMovableIcons()
    for index, sign in ipairs(signs) do placeSign(list:GetChildAt(index - 1), sign, playerPosition, visibleRadius) end
    if drawnPosition then
      local distance = math.abs(playerPosition.X - drawnPosition.X) + math.abs(playerPosition.Y - drawnPosition.Y)
      if distance < redrawDistance then return end
    end
    drawnPosition = playerPosition
    land.Texture = cropTexture(map.MinimapTex, playerPosition, visibleRadius)
    cover.Texture = cropTexture(map.MinimapFogTex, playerPosition, visibleRadius)
  end

  wnd:OnButtonOrKey('minimap', 'M', 'MapWnd')
  local openMap = wnd.keys[CS.Key.M]
  wnd:OnKey('M', function()
    if minimap.Visible then openMap() else Notices.Show(Text 'map.none') end
  end)
  minimap:On('onMouseWheel'):Add(function(event)
    local map = MapView.Current()
    if event.InputEvent.Wheel > 0 then map:ZoomOut() else map:ZoomIn() end
    wnd:After(0.3, function() map:ValidateScale(false) end) -- saves the zoom level when the animation has ended
  end)
  wnd:OnEvent('LevelMsg_OnChangeMinimapScale', function()
    drawnPosition = nil
    draw()
  end)
  wnd:OnEvent('LevelMsg_CameraTargetRotation', draw)
  for _, event in ipairs { 'LevelMsg_OnAddIcon', 'LevelMsg_OnDeleteIcon', 'LevelMsg_OnTeamChanged' } do
    wnd:OnEvent(event, function() signs = nil end)
  end
  wnd:Watch(0.25, draw)
  Show.Values(minimap, { title = 'M' })
end
