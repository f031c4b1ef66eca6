-- The player's own land, in the main window: the way there and back, and, when he is there, the way to building.

local LoginFlow = require 'LoginFlow'
local Show = require 'Show'

return function(wnd)
  local level = CS.GameApp.Instance.LevelManager
  local atHome = level and level.LevelType == CS.LevelTypeE.home

  local function go()
    if atHome then LoginFlow.ChangeRoom 'meadow' else LoginFlow.GoHome() end
  end

  local way = atHome and 'camp' or 'home'
  wnd:Show { [way] = { title = 'H' } }
  wnd:OnClick(way, go)
  wnd:OnKey('H', go)
  if not atHome then return end
  local function build() uiMgr:OpenWindow('BuildWnd', true) end
  wnd:Show { build = { title = 'V' } }
  wnd:OnClick('build', build)
  wnd:OnKey('V', build)
end
