-- Homes in the main window: the way to the player's own and back, and, when he is there, the way to building.

local Building = require 'Building'
local Cellar = require 'Cellar'
local LoginFlow = require 'LoginFlow'
local Notices = require 'Notices'
local Text = require 'Text'
local Visits = require 'Visits'

return function(wnd)
  local game = CS.GameApp.Instance
  local level, levelData = game.LevelManager, game.GameData.CurLevelData
  local atHome = level and level.LevelType == CS.LevelTypeE.home

  local function go()
    if Cellar.IsThere() then
      Cellar.Leave()
    elseif atHome then
      LoginFlow.ChangeRoom 'meadow'
    else
      LoginFlow.GoHome()
    end
  end

  local way = (atHome or Cellar.IsThere()) and 'camp' or 'home'
  wnd:Show { [way] = { title = 'H' } }
  wnd:OnClick(way, go)
  wnd:OnKey('H', go)
  if not atHome then return end
  if not levelData.IsMyRoom then
    Visits.Greet(wnd)
    return
  end
  Visits.Tell(wnd)
  local function build() uiMgr:OpenWindow('BuildWnd', true) end
  wnd:Show { build = { title = 'V' } }
  wnd:OnClick('build', build)
  wnd:OnKey('V', build)

  wnd:Hear('UI_Custom_Action_Msg', function(action)
    if action.actionTypes == CS.Com_Actions.Upgrade then Building.Improve(action.targetUnit) end
  end)
  wnd:HearMessage('Server_HomebuildingFullNtf', function(full)
    Notices.Show(Text('home.full', Text('goods.' .. full.name)))
  end)

  -- Who comes to the border is offered the land beyond it.
  local next, missing

  local function open()
    if next and not missing then Building.OpenLand(next) end
  end

  local function offer()
    local tile = levelData.CurHomeTileInfo
    if not tile.Config then return end
    local cost
    next, cost, missing = tile, Building.Cost(tile.Config.NeedItem)
    wnd:Show { land = { title = missing and Text('build.missing', missing) or Text 'home.open', cost = cost, key = { title = 'G' } } }
    wnd:Child('land').Enabled = not missing
  end

  wnd:OnClick('land', open)
  wnd:OnKey('G', open)
  wnd:Hear('GameMsg_RefreshUnlockTilePosition', offer)
  wnd:Hear('GameMsg_HideUnlockTileArrow', function()
    next = nil
    wnd:Show { land = false }
  end)
end
