using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>Which units the player can see and interact with.</summary>
[ForScripts]
public static class InteractionHelper
{
    /// <summary>At night, only units near a light are visible, except under a full moon and in houses.</summary>
    internal static bool IsDark => GameApp.Instance.GameData.CurLevelData.weatherData is { DayType: day_night_type.Night } weather
        && GameApp.Instance.LevelManager is not { LevelType: LevelTypeE.interior } && !weather.CheckIsFullMoonNight();

    /// <summary>Whether a unit is visible: by day, or near a light.</summary>
    public static bool CheckInLightArea(UnitBase unit)
    {
        if (!IsDark)
            return true;
        var position = unit.Skin?.Position ?? Vector3.Zero;
        var lights = GameApp.Instance.UnitManager.LightSources;
        for (int i = 0; i < lights.Count; i++)
        {
            var light = lights[i];
            if (light is { IsDestroyed: false, LightRange: > 0 and var range } && Vector3.Distance(light.Position, position) <= range)
                return true;
        }
        return false;
    }
}
