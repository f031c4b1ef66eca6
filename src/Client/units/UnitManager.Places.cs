using System.Numerics;
using Engine.Graphics;
using Tovrin;

namespace Game;

/// <summary>What is where: light, places to come back to life, and others to be told of or hidden.</summary>
public partial class UnitManager
{
    const float SecondsOfHiding = 1;

    readonly List<UnitBase> hiddenStructures = [];

    /// <summary>1 is as bright as day; several lights may be brighter.</summary>
    public float GetLightAtPosition(Vector3 place)
    {
        if (GameApp.Instance.GameData.CurLevelData.weatherData.DayType != day_night_type.Night)
            return 1;
        float sum = 0;
        for (int i = 0; i < LightSources.Count; i++)
        {
            if (LightSources[i] is { IsDestroyed: false, LightRange: > 0 and var range } light)
                sum += Math.Max(1 - Vector3.Distance(light.Position, place) / range, 0);
        }
        return sum;
    }

    /// <summary>Where the player can come back to life, next to where he is; the middle of the world without such a place.</summary>
    public Vector3 GetResurrectorPos()
    {
        var nearest = Vector3.Zero;
        if (PlayerPosition is not { } player)
            return nearest;
        float least = float.PositiveInfinity;
        foreach (var place in GameApp.Instance.InteractionManager.PartralPositions)
        {
            float distance = Vector3.DistanceSquared(place, player);
            if (distance < least)
                (nearest, least) = (place, distance);
        }
        return nearest;
    }

    public void GetResurrectorPosNoGC(out float x, out float y, out float z)
    {
        var place = GetResurrectorPos();
        (x, y, z) = (place.X, place.Y, place.Z);
    }

    /// <summary>Everybody but the local player, whoever came last first.</summary>
    public List<UnitBase> GetTopLeftShowUnit() => !UnitBase.IsDestroyed(Self)
        ? [.. Enumerable.Reverse(UnitLst).Where(unit => unit.Alive && unit.GetType() == typeof(Player))]
        : [];

    /// <summary>Lets fade what stands near a building, so that all of that is seen.</summary>
    public void HideHomestructureNearly(uint objId)
    {
        if (GetUnitByObjId(objId) is not { Alive: true } building
            || DBManager.Getinstance().GetReshomestructure_globalList().FindItemByPrefab(building.Data.Prefab)
                is not { HideStructure: not 0 and var reach })
            return;
        foreach (var unit in UnitLst)
        {
            if (!unit.Alive || unit == building || unit.Data.Prefab == NetPathfindingCompoment.PlayerModel
                || Vector3.Distance(unit.Skin.Position, building.Skin.Position) > reach)
                continue;
            unit.Skin.DoLocalColorAnim(SecondsOfHiding, Color.Clear);
            hiddenStructures.Add(unit);
        }
    }

    public void ShowHomestructureNearly()
    {
        foreach (var unit in hiddenStructures)
        {
            if (unit.Alive)
                unit.Skin.DoLocalColorAnim(SecondsOfHiding, Color.White);
        }
        hiddenStructures.Clear();
    }
}
