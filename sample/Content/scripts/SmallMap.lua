-- The land around the player in the corner of the main window. A click or its key opens the large one.

local Land = require 'Land'
local Show = require 'Show'

local reach <const> = 120 -- from its middle to its edge, as places on the land are counted
local step <const> = 2 -- so far the player goes before it is drawn anew

return function(wnd)
  local small = wnd:Child 'minimap'
  local land, cover, me = small:GetChild 'land', small:GetChild 'cover', small:GetChild 'signs.player'
  local drawn

  local function around(picture, place)
    return CS.UITexture(picture, CS.Rect(place.X - reach, place.Y - reach, 2 * reach, 2 * reach))
  end

  local function draw()
    local map = Land.Known()
    local here = map and map.Side > 0 and Land.Here()
    if not here then return end
    small.Visible = true
    local player = CS.GameApp.Instance.GameData.Self.PlayerSelf
    land.Rotation = Land.Turn()
    cover.Rotation = land.Rotation
    me.Rotation = Land.Turn() + 90 - player.SkinWorldDir_deg
    if drawn and math.abs(here.X - drawn.X) + math.abs(here.Y - drawn.Y) < step then return end
    drawn = here
    land.Texture = around(map.MinimapTex, here)
    cover.Texture = around(map.MinimapFogTex, here)
  end

  local function open() uiMgr:OpenWindow('MapWnd', true) end
  small.OnClick:Add(open)
  wnd:OnKey('M', open)
  wnd:Every(0.25, draw)
  Show.Values(small, { title = 'M' })
end
