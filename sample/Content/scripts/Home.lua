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
  game.InteractionManager.IsFriendHome = not levelData.IsMyRoom
  if not levelData.IsMyRoom then
    Visits.Greet(wnd)
    return
  end
  Visits.Tell(wnd)
  local function build() uiMgr:OpenWindow('BuildWnd', true) end
  wnd:Show { build = { title = 'V' } }
  wnd:OnClick('build', build)
  wnd:OnKey('V', build)

  wnd:Hear('FUI_OpenHomeLevelupWnd', function(thing)
    uiMgr:OpenWindow('HomeLevelupWnd', true, Building.NextLevel(thing.ID, thing.ObjID))
  end)
  wnd:HearMessage('Server_HomebuildingFullNtf', function(full)
    Notices.Show(Text('home.full', Text('goods.' .. full.name)))
  end)
end
