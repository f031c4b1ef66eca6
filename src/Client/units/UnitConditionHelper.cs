using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>Conditions that depend on a unit's position.</summary>
[ForScripts]
public static class UnitConditionHelper
{
    /// <summary>During the day, this is true for every living unit.</summary>
    public static bool IsInLightRange(UnitBase? unit, List<UnitBase> lights)
    {
        if (unit == null || !unit.Alive)
            return false;
        if (GameApp.Instance.GameData.CurLevelData.weatherData.DayType != day_night_type.Night)
            return true;
        var position = unit.Skin.Position;
        foreach (var light in lights)
        {
            if (light.Alive && Vector3.Distance(light.Skin.Position, position) <= light.Data.Prop.LightRange)
                return true;
        }
        return false;
    }
}
