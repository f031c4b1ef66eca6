using System.Globalization;
using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>
/// The invisible units of a level's layout: groups of air walls, which can be switched on and off, and named points for
/// stories.
/// </summary>
[ForScripts]
public sealed class StaticLayoutManager(ILevelUnits level)
{
    const string AirWall = "airwall";
    const string VirtualPoint = "virtualpoint";

    /// <summary>The effect of an active wall.</summary>
    const int StandingWall = 1084;

    /// <summary>The effect of a wall that disappears.</summary>
    const string FallingWall = "1085";

    const int FallSeconds = 2;

    /// <summary>The same time in frames, at the normal frame rate.</summary>
    const int FallFrames = 60;

    /// <summary>The units from the map's file.</summary>
    readonly HashSet<uint> mapUnits = [];

    /// <summary>The walls of each group.</summary>
    public Dictionary<string, List<uint>> staticAirWallMap { get; } = [];

    public Dictionary<string, uint> staticVirtualPoint { get; } = [];

    /// <summary>The last requested state of each group. Walls that are added later use it, too.</summary>
    public Dictionary<string, bool> staticAirWallActive { get; } = [];

    /// <summary>The walls that show their effect.</summary>
    public HashSet<uint> staticAirWallEffect { get; } = [];

    /// <param name="id">The id of the group of walls, or of the point.</param>
    /// <param name="name">"airwall" or "virtualpoint". Units with other names get no entry.</param>
    public void AddStaticConfig(Common_Creature creature, string id, string name)
    {
        creature.Type = (int)UnitType.VirtualUnit;
        if (!level.CreateUnit(creature, LevelUnitManager.NoDrop, x: 0, y: 0, z: 0))
            return;
        var unit = GameApp.Instance.UnitManager.GetUnitByObjId(creature.UserObjId);
        if (name == AirWall)
        {
            if (!staticAirWallMap.TryGetValue(id, out var walls))
                staticAirWallMap[id] = walls = [];
            walls.Add(creature.UserObjId);
            SetAirWallState(unit, GetAirWallState(id));
        }
        else if (name == VirtualPoint)
        {
            staticVirtualPoint[id] = creature.UserObjId;
            unit!.Data!.UpdateCollidersMask(MapColliders.COLLISION_NONE);
        }
    }

    public void RemoveStaticConfig(string id, string name)
    {
        if (name == AirWall && staticAirWallMap.Remove(id, out var walls))
            walls.ForEach(Remove);
        else if (name == VirtualPoint && staticVirtualPoint.Remove(id, out uint point))
            Remove(point);
    }

    /// <summary>Whether a group is active. Until its state is set, the config tables decide.</summary>
    public bool GetAirWallState(string id)
    {
        if (staticAirWallActive.TryGetValue(id, out bool isActive))
            return isActive;
        return !int.TryParse(id, NumberStyles.Integer, CultureInfo.InvariantCulture, out int number)
            || DBManager.Getinstance().GetResAirWallConfig(number) is not { } row
            || !ConditionFactory.CheckOnceCondition(row.DisappearCondition);
    }

    /// <summary>Switches a group of walls on or off. Does nothing for a group without walls.</summary>
    public void SetAirWallState(string id, bool state)
    {
        if (!staticAirWallMap.TryGetValue(id, out var walls))
            return;
        foreach (uint wall in walls)
            SetAirWallState(GameApp.Instance.UnitManager.GetUnitByObjId(wall), state);
        staticAirWallActive[id] = state;
    }

    public void SetAirWallState(UnitBase? unit, bool state)
    {
        if (UnitBase.IsDestroyed(unit))
            return;
        uint wall = unit.Data!.UserObjId;
        var effects = GameApp.Instance.EffectManager;
        unit.Data.UpdateCollidersMask(state ? MapColliders.COLLISION_CHARACTERS : MapColliders.COLLISION_NONE);
        if (state && staticAirWallEffect.Add(wall))
        {
            effects.CreateEffectById(unit, StandingWall, Vector3.Zero);
        }
        else if (!state && staticAirWallEffect.Remove(wall))
        {
            effects.CreateEffect<EffectWithOwner>(unit, FallingWall).SetLifeTime(FallSeconds).Start();
            effects.StopEffectByIdDelayFrame(wall, StandingWall, FallFrames);
        }
    }

    /// <summary>The unit of the point, or null.</summary>
    public UnitBase? GetVPointByID(string id) =>
        staticVirtualPoint.TryGetValue(id, out uint point) ? GameApp.Instance.UnitManager.GetUnitByObjId(point) : null;

    /// <summary>Adds a unit from the map's file.</summary>
    internal void AddMapUnit(Common_Creature creature, string id, string name)
    {
        AddStaticConfig(creature, id, name);
        mapUnits.Add(creature.UserObjId);
    }

    /// <summary>Removes the units of the map's file before it is read again. Other units stay.</summary>
    internal void RemoveMapUnits()
    {
        foreach (var (id, walls) in staticAirWallMap)
        {
            if (walls.RemoveAll(mapUnits.Contains) > 0 && walls.Count == 0)
                staticAirWallMap.Remove(id);
        }
        foreach (var (id, point) in staticVirtualPoint)
        {
            if (mapUnits.Contains(point))
                staticVirtualPoint.Remove(id);
        }
        foreach (uint unit in mapUnits)
            Remove(unit);
        mapUnits.Clear();
    }

    void Remove(uint unit)
    {
        if (staticAirWallEffect.Remove(unit))
            GameApp.Instance.EffectManager.StopEffectById(unit, StandingWall);
        level.RemoveUnitById(unit);
    }
}
