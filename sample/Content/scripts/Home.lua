-- Homes in the main window: the way to the player's own and back, and, when he is there, the way to building.

local Building = require 'Building'
local Cellar = require 'Cellar'
local LoginFlow = require 'LoginFlow'
local Notices = require 'Notices'
local Text = require 'Text'
local Things = require 'Things'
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
  Visits.Elf(wnd)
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
  -- What the land has given today, by the number of each good.
  local today = {}
  wnd:HearMessage('Server_Today_Home_Res_Count', function(all)
    for _, good in ipairs(all.home_res) do today[good.itemid] = good.num end
  end)
  wnd:HearMessage('Server_Obtain_Home_Res', function(won)
    today[won.itemid] = (today[won.itemid] or 0) + won.obtain_num
    Notices.Show(Text('home.today', Things.Name(won.itemid), today[won.itemid]))
  end)
  -- What goes on at home: a number of its kind, and what that needs to be known.
  local harvests <const> = 1
  wnd:HearMessage('Server_Home_Activity', function(news)
    for _, activity in ipairs(news.activities) do
      local good, times = activity.activity_config:match '(%d+),(%d+)'
      if activity.activity_type == harvests then Notices.Show(Text('home.plenty', Things.Name(math.tointeger(good)), times)) end
    end
  end)
  wnd:HearMessage('Server_Get_HomeBuilding_Speed', function(fed)
    if #fed.list > 0 then Notices.Show(Text('home.faster', #fed.list)) end
  end)
  wnd:HearMessage('Server_HomebuildingFullNtf', function(full)
    Notices.Show(Text('home.full', Text('goods.' .. full.name)))
  end)
end
