using System.Numerics;
using Engine.Graphics;
using Tovrin;

namespace Game;

/// <summary>Light, resurrection points, other players, and units near buildings.</summary>
public partial class UnitManager
{
    const float FadeSeconds = 1;

    readonly List<UnitBase> unitsHiddenByBuilding = [];

    /// <summary>1 is daylight. Several lights together can be brighter.</summary>
    public float GetLightAtPosition(Vector3 position)
    {
        if (GameApp.Instance.GameData.CurLevelData.weatherData.DayType != day_night_type.Night)
            return 1;
        float sum = 0;
        for (int i = 0; i < LightSources.Count; i++)
        {
            if (LightSources[i] is { IsDestroyed: false, LightRange: > 0 and var range } light)
                sum += Math.Max(1 - Vector3.Distance(light.Position, position) / range, 0);
        }
        return sum;
    }

    /// <summary>The resurrection point nearest to the player, or the origin if there is none.</summary>
    public Vector3 GetResurrectorPos()
    {
        var nearest = Vector3.Zero;
        if (PlayerPosition is not { } player)
            return nearest;
        float least = float.PositiveInfinity;
        foreach (var position in GameApp.Instance.InteractionManager.PartralPositions)
        {
            float distance = Vector3.DistanceSquared(position, player);
            if (distance < least)
                (nearest, least) = (position, distance);
        }
        return nearest;
    }

    public void GetResurrectorPosNoGC(out float x, out float y, out float z)
    {
        var position = GetResurrectorPos();
        (x, y, z) = (position.X, position.Y, position.Z);
    }

    /// <summary>All units of the class <see cref="Player"/>, newest first: other players, but also most creatures and objects.</summary>
    public List<UnitBase> GetTopLeftShowUnit() => !UnitBase.IsDestroyed(Self)
        ? [.. Enumerable.Reverse(UnitLst).Where(unit => unit.Alive && unit.GetType() == typeof(Player))]
        : [];

    /// <summary>Hides everything that stands near a building, so that the player sees the whole building.</summary>
    public void HideHomestructureNearly(uint objId)
    {
        if (GetUnitByObjId(objId) is not { Alive: true } building
            || DBManager.Getinstance().GetReshomestructure_globalList().FindItemByPrefab(building.Data.Prefab)
                is not { HideStructure: not 0 and var radius })
            return;
        foreach (var unit in UnitLst)
        {
            if (!unit.Alive || unit == building || unit.Data.Prefab == NetPathfindingCompoment.PlayerModel
                || Vector3.Distance(unit.Skin.Position, building.Skin.Position) > radius)
                continue;
            unit.Skin.DoLocalColorAnim(FadeSeconds, Color.Clear);
            unitsHiddenByBuilding.Add(unit);
        }
    }

    public void ShowHomestructureNearly()
    {
        foreach (var unit in unitsHiddenByBuilding)
        {
            if (unit.Alive)
                unit.Skin.DoLocalColorAnim(FadeSeconds, Color.White);
        }
        unitsHiddenByBuilding.Clear();
    }
}
