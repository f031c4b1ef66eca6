using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>
/// The units on each tile, so that walking and building only check those nearby. Units report their changes, which are applied
/// once per frame.
/// </summary>
public sealed class MapColliders(int mapWidth, int mapHeight, WorldMapGenerator worldGen)
{
    public const int COLLISION_NONE = 0;
    public const int COLLISION_ITEMS = 256;
    public const int COLLISION_OBSTACLES = 512;
    public const int COLLISION_CHARACTERS = 1024;
    public const int COLLISION_FLYERS = 2048;
    public const int COLLISION_SANITY = 4096;
    public const int COLLISION_SMALLOBSTACLES = 8192;
    public const int COLLISION_GIANTS = 16384;
    public const int COLLISION_ALLMOBS = COLLISION_CHARACTERS | COLLISION_FLYERS | COLLISION_SANITY | COLLISION_GIANTS;

    const string BlockTrigger = "block_trigger";
    const float Hundredth = 0.01f;

    /// <summary>The units on each tile. Null for tiles that have never had any.</summary>
    readonly HashSet<IMapUnit>?[,] colliders = new HashSet<IMapUnit>?[mapWidth, mapHeight];
    readonly Dictionary<IMapUnit, GridPoint> location = [];
    readonly Dictionary<IMapUnit, Vector2> wallslocation = [];
    readonly List<IMapUnit> changedList = [];
    readonly List<IMapUnit> destroyedList = [];

    /// <summary>Walls and fences by position.</summary>
    public Dictionary<Vector2, IMapUnit> walls { get; } = [];

    /// <summary>Invisible areas that units can't enter.</summary>
    public HashSet<IMapUnit> BlockTriggers { get; } = [];

    static IMapUnit? Self => GameApp.Instance?.UnitManager.SelfOnMap;

    public void UnitChanged(IMapUnit unit)
    {
        if (unit.Prefab == BlockTrigger)
            BlockTriggers.Add(unit);
        else
            changedList.Add(unit);
    }

    public void UnitDestroyed(IMapUnit unit)
    {
        if (BlockTriggers.Remove(unit))
            return;

        // Otherwise, an earlier change of the unit in this frame would add it again.
        changedList.RemoveAll(changed => changed == unit);
        destroyedList.Add(unit);
    }

    /// <summary>Called each frame.</summary>
    public void UpdateColliders()
    {
        foreach (var unit in destroyedList)
        {
            if (location.Remove(unit, out var tile))
                colliders[tile.x, tile.y]?.Remove(unit);
            RemoveWall(unit);
        }
        destroyedList.Clear();
        foreach (var unit in changedList)
        {
            if (unit.SkinPosition is { } position && worldGen.WorldToTile(position) is var tile && IsOnMap(tile))
                StorePosition(unit, position, tile);
        }
        changedList.Clear();
    }

    public bool IsWall(IMapUnit? unit) => unit != null && (unit.Prefab.Contains("fence") || unit.Prefab.Contains("wall"));

    public bool IsPassable(Vector3 target) => IsPassable(target, out _, null, ignoreUnitsHaveHp: false);

    public bool IsPassable(IMapUnit? unit, Vector3 target) => IsPassable(target, out _, unit, ignoreUnitsHaveHp: false);

    public bool IsPassable(IMapUnit? unit, Vector3 target, out IMapUnit? detected) =>
        IsPassable(target, out detected, unit, ignoreUnitsHaveHp: false);

    public bool IsPassable(IMapUnit? unit, Vector3 target, bool ignoreUnitsHaveHp) =>
        IsPassable(target, out _, unit, ignoreUnitsHaveHp);

    /// <summary>Whether a unit can stand there. Always uses the collision layers of the local player.</summary>
    /// <param name="detected">The unit in the way.</param>
    /// <param name="ignoreUnitsHaveHp">Whether to ignore units that can be attacked.</param>
    public bool IsPassable(Vector3 target, out IMapUnit? detected, IMapUnit? unit, bool ignoreUnitsHaveHp)
    {
        detected = null;
        var tile = worldGen.WorldToTile(target);
        if (!IsOnMap(tile))
            return false;
        int mask = Self?.collidersType ?? COLLISION_NONE;
        for (int i = 0; i < 9; i++)
        {
            if (UnitsNear(tile, i) is not { } units)
                continue;
            foreach (var other in units)
            {
                if (other == unit || !Blocks(other, mask, ignoreUnitsHaveHp))
                    continue;
                if (Vector3.Distance(target, other.SkinPosition!.Value) >= other.PhysicsRange + (unit?.PhysicsRange ?? 0))
                    continue;
                detected = other;
                return false;
            }
        }
        return true;
    }

    public bool CanTilePlaced(Vector3 worldPos) => GameApp.Instance.LevelManager!.WorldMap!.IsLand(worldPos);

    /// <summary>Whether a building fits there.</summary>
    /// <param name="minSpace">The free space that it needs on each side.</param>
    /// <param name="self">The building itself, if it already has a unit.</param>
    public bool CanPositionBuild(Vector3 worldPos, float minSpace, IMapUnit? self)
    {
        if (!IsGroundBuildable(worldPos, minSpace))
            return false;
        if (self != null && minSpace == 0 && self.collidersType == COLLISION_NONE)
            return true;
        bool home = GameApp.Instance.LevelManager?.LevelType == LevelTypeE.home;
        var tile = worldGen.WorldToTile(worldPos);
        for (int i = 0; i < 9; i++)
        {
            if (UnitsNear(tile, i) is not { } units)
                continue;
            foreach (var other in units)
            {
                if (other == self || other.IsDestroyed || other.IsOwned || other.SkinPosition is not { } position)
                    continue;
                if (home && (other.collidersType & COLLISION_ALLMOBS) != 0 || other.HasAction(Com_Actions.PetInteract))
                    continue;

                // Buildings stand on a grid with steps of half a unit, so smaller differences don't count.
                float distance = (int)(2 * Vector3.Distance(worldPos, position)) / 2f;
                if (MathF.Max(minSpace, other.PhysicsRange) >= distance)
                    return false;
            }
        }
        return true;
    }

    public bool HasPrefabsOnTile(int tileX, int tileY) =>
        IsOnMap(new GridPoint(tileX, tileY)) && colliders[tileX, tileY] is { Count: > 0 };

    /// <summary>The block trigger that the unit would touch at that position. Without a unit, only the point counts.</summary>
    public IMapUnit? DetectedBlockTrigger(IMapUnit? unit, Vector3 target)
    {
        foreach (var trigger in BlockTriggers)
        {
            if (trigger.SkinPosition is not { } position)
                continue;
            var area = new RectangleCollider(
                position,
                trigger.GetProp(ValueType.PropTriggerLength) * Hundredth,
                trigger.GetProp(ValueType.PropTriggerWidth) * Hundredth,
                trigger.GetProp(ValueType.PropRotation));
            if (area.CircleDetection(target, unit?.PhysicsRange ?? 0))
                return trigger;
        }
        return null;
    }

    bool IsOnMap(GridPoint tile) => tile.x >= 0 && tile.y >= 0 && tile.x < mapWidth && tile.y < mapHeight;

    /// <param name="index">From 0 to 8: one of the tile and its neighbours.</param>
    HashSet<IMapUnit>? UnitsNear(GridPoint tile, int index)
    {
        var near = new GridPoint(tile.x + index / 3 - 1, tile.y + index % 3 - 1);
        return IsOnMap(near) ? colliders[near.x, near.y] : null;
    }

    static bool Blocks(IMapUnit unit, int mask, bool ignoreUnitsHaveHp) =>
        (mask & unit.collidersMask) != 0
        && (unit.collidersType & (COLLISION_OBSTACLES | COLLISION_SMALLOBSTACLES)) != 0
        && unit is { PhysicsRange: not 0, IsDestroyed: false, SkinPosition: not null }
        && !(ignoreUnitsHaveHp && unit.HasAction(Com_Actions.Attack));

    /// <summary>Checks the ground in the middle of a building and at eight points around it.</summary>
    bool IsGroundBuildable(Vector3 position, float space)
    {
        const float diagonal = 0.707f;
        float near = space - 0.05f;
        ReadOnlySpan<Vector3> sides = [Vector3.UnitZ, Vector3.UnitX, -Vector3.UnitZ, -Vector3.UnitX];
        if (!CanTilePlaced(position))
            return false;
        for (int i = 0; i < sides.Length; i++)
        {
            var next = sides[(i + 1) % sides.Length];
            if (!CanTilePlaced(position + sides[i] * near)
                || !CanTilePlaced(position + diagonal * (sides[i] * near + next * space)))
                return false;
        }
        return true;
    }

    void StorePosition(IMapUnit unit, Vector3 position, GridPoint tile)
    {
        var ground = new Vector2(position.X, position.Z);
        if (IsWall(unit) && !(wallslocation.TryGetValue(unit, out var existing) && existing == ground))
        {
            RemoveWall(unit);
            wallslocation[unit] = ground;

            // If two walls have the same position, the first one stays.
            if (!unit.IsDestroyed)
                walls.TryAdd(ground, unit);
        }
        if (location.TryGetValue(unit, out var old))
        {
            if (old == tile)
                return;
            colliders[old.x, old.y]?.Remove(unit);
        }
        location[unit] = tile;
        if (unit != Self && !unit.IsDestroyed)
            (colliders[tile.x, tile.y] ??= []).Add(unit);
    }

    void RemoveWall(IMapUnit unit)
    {
        if (wallslocation.Remove(unit, out var position) && walls.GetValueOrDefault(position) == unit)
            walls.Remove(position);
    }
}
