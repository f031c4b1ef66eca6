-- Homes in the main window: the buttons to travel home and back, and the button to build there.

local Building = require 'Building'
local Dungeon = require 'Dungeon'
local LoginFlow = require 'LoginFlow'
local News = require 'News'
local Notices = require 'Notices'
local Task = require 'Task'
local Text = require 'Text'
local Visits = require 'Visits'

local game = CS.GameApp.Instance

-- The level of the player's home. 0 if it isn't known.
local homeLevel = 0

-- The game waits for GameMsgHomeLevelUpEnd before it shows its next message.
game:AddEventListener('GameMsgHomeLevelUp', function()
  News { title = Text('home.level', homeLevel), note = Text 'home.grown' }
  Task.Start(function()
    Task.Wait(3)
    game:DispatchEvent 'GameMsgHomeLevelUpEnd'
  end)
end)

return function(wnd)
  local level, levelData = game.LevelManager, game.GameData.CurLevelData
  local atHome = level and level.LevelType == CS.LevelTypeE.home
  local isInsideHouse = level and level.LevelType == CS.LevelTypeE.interior
  local isAtAnyHome = atHome or isInsideHouse or level and level.LevelType == CS.LevelTypeE.npcHome

  local function travel()
    if Dungeon.IsInside() then
      Dungeon.Leave()
    elseif isAtAnyHome then
      Visits.OnLeave()
      LoginFlow.ChangeRoom 'meadow'
    else
      uiMgr:OpenWindow('QuestionWnd', true, {
        title = Text 'home.go', text = Text 'home.travel', yes = Text 'home.go', act = LoginFlow.GoHome, acceptsSpace = true,
      })
    end
  end

  if level then Visits.OnArrival(level.LevelType) end
  local button = (isAtAnyHome or Dungeon.IsInside()) and 'camp' or 'home'
  wnd:Show { [button] = { title = 'H' } }
  wnd:OnClick(button, travel)
  wnd:OnKey('H', function()
    travel()

    -- Like all windows with a key, the question also closes with it.
    local question = uiMgr.open.QuestionWnd
    if question then question:CloseWith 'H' end
  end)
  game.InteractionManager.IsFriendHome = atHome and not levelData.IsMyRoom
  local isOwn = (atHome or isInsideHouse) and levelData.IsMyRoom
  local function build()
    if atHome and isOwn then
      uiMgr:OpenWindow('BuildWnd', true)
    else
      Notices.Show(Text(isOwn and 'build.indoors' or 'build.notHere'))
    end
  end
  wnd:Show { build = isOwn and { title = 'V' } }
  wnd:OnClick('build', build)
  wnd:OnKey('V', build)
  if not atHome then return end
  Visits.ShowGifts(wnd)
  if not isOwn then
    Visits.WelcomeGuest(wnd)
    return
  end
  Visits.ReportVisitors(wnd)
  homeLevel = level.WorldMap.HomeLevel
  wnd:OnEvent('HomeLevelUp', function(newLevel)
    if homeLevel > 0 and newLevel > homeLevel then CS.EventManager.Instance:DispatchQueueEvent 'EventNodeHomeLeveUp' end
    homeLevel = newLevel
  end)

  wnd:OnEvent('FUI_OpenHomeLevelupWnd', function(building)
    uiMgr:OpenWindow('HomeLevelupWnd', true, Building.UpgradeOffer(building.ID, building.ObjID))
  end)
  -- Shows a frame around land that the player can unlock, while the player is near it.
  local framedTile
  wnd:OnEvent('GameMsg_RefreshUnlockTilePosition', function()
    local land = levelData.CurHomeTileInfo
    if framedTile == land.Index then return end
    framedTile = land.Index
    local half = land.Rect.Width / 2
    level.WorldMap:DrawRectangleTaskArea(land.WorldPosition, half, half, CS.Color(0.93, 0.77, 0.4, 1))
  end)
  wnd:OnEvent('GameMsg_HideUnlockTileArrow', function()
    if framedTile then level.WorldMap:StopDrawingTaskArea() end
    framedTile = nil
  end)
end
