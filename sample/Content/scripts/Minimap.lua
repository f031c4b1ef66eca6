-- The small map in the corner of the main window. The mouse wheel zooms. A click or the key opens the large map.

local MapView = require 'MapView'
local MapSigns = require 'MapSigns'
local Show = require 'Show'

local sight <const> = 360 -- the radius of the visible land at scale 1, in the map's units
local step <const> = 2 -- the distance after which the land is drawn again
local radius <const> = 62 -- on the screen

return function(wnd)
  local small = wnd:Child 'minimap'
  local land, cover, list, me =
    small:GetChild 'land', small:GetChild 'cover', small:GetChild 'signs.signs', small:GetChild 'signs.player'
  local drawn, signs

  local function around(picture, place, reach)
    return CS.UITexture(picture, CS.Rect(place.X - reach, place.Y - reach, 2 * reach, 2 * reach))
  end

  local function place(part, sign, here, reach)
    local at = MapSigns.PlaceOf(sign)
    part.Visible = at ~= nil
    if not at then return end
    local x, y = MapView.Seen(at, radius / reach)
    local middleX, middleY = MapView.Seen(here, radius / reach)
    x, y = x - middleX, y - middleY
    local far = math.sqrt(x * x + y * y) / (radius - part.Width / 2)
    if far > 1 then
      part.Visible = sign.kind.guides == true
      x, y = x / far, y / far
    end
    part:SetXY(radius + x - part.Width / 2, radius + y - part.Height / 2)
  end

  local function draw()
    local map = MapView.Known()
    local here = map and map.Side > 0 and MapView.Here()
    if not here then return end
    small.Visible = true
    local reach = sight / map.Scale
    land.Rotation = MapView.Turn()
    cover.Rotation = land.Rotation
    me.Rotation = MapView.Facing()
    if not signs then
      signs = {}
      for _, sign in ipairs(MapSigns.All()) do
        if sign.kind then table.insert(signs, sign) end
      end
      Show.Rows(list, signs, function(part, sign) part.Icon = sign.picture end)
    end
    map:RefreshAllMovableIcons()
    for index, sign in ipairs(signs) do place(list:GetChildAt(index - 1), sign, here, reach) end
    if drawn and math.abs(here.X - drawn.X) + math.abs(here.Y - drawn.Y) < step then return end
    drawn = here
    land.Texture = around(map.MinimapTex, here, reach)
    cover.Texture = around(map.MinimapFogTex, here, reach)
  end

  local function open()
    if small.Visible then uiMgr:OpenWindow('MapWnd', true) end
  end
  small.OnClick:Add(open)
  wnd:OnKey('M', open)
  small:On('onMouseWheel'):Add(function(event)
    local map = MapView.Known()
    if event.InputEvent.Wheel > 0 then map:ZoomOut() else map:ZoomIn() end
    wnd:Every(0.3, function() map:ValidateScale(false) end, 1)
  end)
  wnd:OnEvent('LevelMsg_OnChangeMinimapScale', function()
    drawn = nil
    draw()
  end)
  wnd:OnEvent('LevelMsg_CameraTargetRotation', draw)
  for _, event in ipairs { 'LevelMsg_OnAddIcon', 'LevelMsg_OnDeleteIcon', 'LevelMsg_OnTeamChanged' } do
    wnd:OnEvent(event, function() signs = nil end)
  end
  wnd:Watch(0.25, draw)
  Show.Values(small, { title = 'M' })
end
