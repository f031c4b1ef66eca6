using System.Globalization;
using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>
/// What a level's layout has besides things: walls of air, which stand and fall in groups, and points that stories name. All
/// are units that nobody sees.
/// </summary>
[ForScripts]
public sealed class StaticLayoutManager(ILevelUnits level)
{
    const string AirWall = "airwall";
    const string VirtualPoint = "virtualpoint";

    /// <summary>Effects: of a wall that stands, and of one that falls.</summary>
    const int StandingWall = 1084;
    const string FallingWall = "1085";

    const int FallSeconds = 2;

    /// <summary>The same at the game's usual rate.</summary>
    const int FallFrames = 60;

    /// <summary>Units that came with the map's file.</summary>
    readonly HashSet<uint> ofMap = [];

    /// <summary>The walls of each group.</summary>
    public Dictionary<string, List<uint>> staticAirWallMap { get; } = [];

    public Dictionary<string, uint> staticVirtualPoint { get; } = [];

    /// <summary>Groups that were told to stand or to fall. They remember it even while they have no walls.</summary>
    public Dictionary<string, bool> staticAirWallActive { get; } = [];

    /// <summary>Walls that are seen to stand.</summary>
    public HashSet<uint> staticAirWallEffect { get; } = [];

    /// <param name="id">Of a group of walls, or of a point.</param>
    /// <param name="name">"airwall" or "virtualpoint"; others are just there.</param>
    public void AddStaticConfig(Common_Creature creature, string id, string name)
    {
        creature.Type = (int)UnitType.VirtualUnit;
        if (!level.CreateUnit(creature, LevelUnitManager.NoDrop, 0, 0, 0))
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

    /// <summary>Whether the walls of a group stand. Until somebody decides, the config tables do.</summary>
    public bool GetAirWallState(string id)
    {
        if (staticAirWallActive.TryGetValue(id, out bool stands))
            return stands;
        return !int.TryParse(id, NumberStyles.Integer, CultureInfo.InvariantCulture, out int number)
            || DBManager.Getinstance().GetResAirWallConfig(number) is not { } row
            || !ConditionFactory.CheckOnceCondition(row.DisappearCondition);
    }

    /// <summary>A group without walls doesn't remember it.</summary>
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

    /// <summary>The unit of that point, or null.</summary>
    public UnitBase? GetVPointByID(string id) =>
        staticVirtualPoint.TryGetValue(id, out uint point) ? GameApp.Instance.UnitManager.GetUnitByObjId(point) : null;

    /// <summary>Adds what the map's file lists.</summary>
    internal void AddOfMap(Common_Creature creature, string id, string name)
    {
        AddStaticConfig(creature, id, name);
        ofMap.Add(creature.UserObjId);
    }

    /// <summary>Before the map's file is read again. What others have added stays.</summary>
    internal void RemoveOfMap()
    {
        foreach (var (id, walls) in staticAirWallMap)
        {
            if (walls.RemoveAll(ofMap.Contains) > 0 && walls.Count == 0)
                staticAirWallMap.Remove(id);
        }
        foreach (var (id, point) in staticVirtualPoint)
        {
            if (ofMap.Contains(point))
                staticVirtualPoint.Remove(id);
        }
        foreach (uint unit in ofMap)
            Remove(unit);
        ofMap.Clear();
    }

    void Remove(uint unit)
    {
        if (staticAirWallEffect.Remove(unit))
            GameApp.Instance.EffectManager.StopEffectById(unit, StandingWall);
        level.RemoveUnitById(unit);
    }
}
