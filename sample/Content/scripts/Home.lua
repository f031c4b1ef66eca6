-- Homes in the main window: the buttons to travel home and back, and the button to build there.

local Building = require 'Building'
local Dungeon = require 'Dungeon'
local LoginFlow = require 'LoginFlow'
local News = require 'News'
local Task = require 'Task'
local Text = require 'Text'
local Visits = require 'Visits'

local game = CS.GameApp.Instance

-- The level of the player's home. 0 if it isn't known.
local reached = 0

-- The game shows one message after the other, and waits for the end of this one.
game:AddEventListener('GameMsgHomeLevelUp', function()
  News { title = Text('home.level', reached), note = Text 'home.grown' }
  Task.Start(function()
    Task.Wait(3)
    game:DispatchEvent 'GameMsgHomeLevelUpEnd'
  end)
end)

return function(wnd)
  local level, levelData = game.LevelManager, game.GameData.CurLevelData
  local atHome = level and level.LevelType == CS.LevelTypeE.home
  local isAway = atHome or level and level.LevelType == CS.LevelTypeE.npcHome

  local function go()
    if Dungeon.IsThere() then
      Dungeon.Leave()
    elseif isAway then
      Visits.Leave()
      LoginFlow.ChangeRoom 'meadow'
    else
      uiMgr:OpenWindow('QuestionWnd', true, {
        title = Text 'home.go', text = Text 'home.travel', yes = Text 'home.go', act = LoginFlow.GoHome,
      })
    end
  end

  if level then Visits.Arrive(level.LevelType) end
  local way = (isAway or Dungeon.IsThere()) and 'camp' or 'home'
  wnd:Show { [way] = { title = 'H' } }
  wnd:OnClick(way, go)
  wnd:OnKey('H', go)
  game.InteractionManager.IsFriendHome = atHome and not levelData.IsMyRoom
  if not atHome then return end
  Visits.Elf(wnd)
  if not levelData.IsMyRoom then
    Visits.Greet(wnd)
    return
  end
  Visits.Tell(wnd)
  reached = level.WorldMap.HomeLevel
  wnd:OnEvent('HomeLevelUp', function(now)
    if reached > 0 and now > reached then CS.EventManager.Instance:DispatchQueueEvent 'EventNodeHomeLeveUp' end
    reached = now
  end)
  local function build() uiMgr:OpenWindow('BuildWnd', true) end
  wnd:Show { build = { title = 'V' } }
  wnd:OnClick('build', build)
  wnd:OnKey('V', build)

  wnd:OnEvent('FUI_OpenHomeLevelupWnd', function(thing)
    uiMgr:OpenWindow('HomeLevelupWnd', true, Building.NextLevel(thing.ID, thing.ObjID))
  end)
  -- Shows a frame around land that the player can unlock, while the player is near it.
  local framed
  wnd:OnEvent('GameMsg_RefreshUnlockTilePosition', function()
    local land = levelData.CurHomeTileInfo
    if framed == land.Index then return end
    framed = land.Index
    local half = land.Rect.Width / 2
    level.WorldMap:DrawRectangleTaskArea(land.WorldPosition, half, half, CS.Color(0.93, 0.77, 0.4, 1))
  end)
  wnd:OnEvent('GameMsg_HideUnlockTileArrow', function()
    if framed then level.WorldMap:StopDrawingTaskArea() end
    framed = nil
  end)
end
