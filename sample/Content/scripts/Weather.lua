-- Players get wet in the rain, and rain and snow bring wind. Weather(window) starts these effects.

local game = CS.GameApp.Instance
local kinds = CS.WeatherData.WeatherTypeE

return function(wnd)
  local function applyWeather(weather)
    local me = game.UnitManager.Self
    if not me or game.LevelManager.LevelType == CS.LevelTypeE.interior then return end
    if weather == kinds.rain then
      me.Component:GetOrAddComponent(CS.WetComponent)
    else
      me.Component:RemoveComponent(CS.WetComponent)
    end
    game:DispatchEvent('WeatherMsg_Change_BWind', weather == kinds.rain or weather == kinds.snow)
  end

  wnd:OnEvent('WeatherMsg_Change_WeatherType', applyWeather)
  applyWeather(game.GameData.CurLevelData.weatherData.WeatherType)
end
