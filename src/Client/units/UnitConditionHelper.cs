using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>What may be asked about the place where a unit stands.</summary>
[ForScripts]
public static class UnitConditionHelper
{
    /// <summary>By day everybody stands in the light.</summary>
    public static bool IsInLightRange(UnitBase? unit, List<UnitBase> lights)
    {
        if (unit == null || !unit.Alive)
            return false;
        if (GameApp.Instance.GameData.CurLevelData.weatherData.DayType != day_night_type.Night)
            return true;
        var place = unit.Skin.Position;
        foreach (var light in lights)
        {
            if (light.Alive && Vector3.Distance(light.Skin.Position, place) <= light.Data.Prop.LightRange)
                return true;
        }
        return false;
    }
}
