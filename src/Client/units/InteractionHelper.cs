using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>Whom the player can see, and so act on.</summary>
[ForScripts]
public static class InteractionHelper
{
    /// <summary>By night, unless the moon is full, only those near a light are seen. Houses are lit.</summary>
    public static bool CheckInLightArea(UnitBase unit)
    {
        var weather = GameApp.Instance.GameData.CurLevelData.weatherData;
        if (weather.DayType != day_night_type.Night || GameApp.Instance.LevelManager is { LevelType: LevelTypeE.interior } || weather.CheckIsFullMoonNight())
            return true;
        var place = unit.Skin?.Position ?? Vector3.Zero;
        var lights = GameApp.Instance.UnitManager.LightSources;
        for (int i = 0; i < lights.Count; i++)
        {
            var light = lights[i];
            if (light is { IsDestroyed: false, LightRange: > 0 and var range } && Vector3.Distance(light.Position, place) <= range)
                return true;
        }
        return false;
    }
}
