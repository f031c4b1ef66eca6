/*
 * Limits the units of the map's own objects to the surroundings of the view. The records stay in
 * staticPrefabMap, while activeStaticPrefabMap remembers which tiles have had their units created.
 * Update calls UpdateStaticPrefab once the level has loaded, and work is done only when the centre
 * tile changes: far tiles are emptied first, then near ones filled. The gap between the two
 * distances keeps units from being recreated when the view moves back and forth.
 */
using System.Numerics;
using Engine.Display;
using Tovrin;

namespace Game;

/// <summary>The map's own objects. Only those near the view have units.</summary>
public partial class LevelManager
{
    /// <summary>Objects within this distance from the centre of the view get units. In tiles.</summary>
    const float MaxLoadDistance = 10;

    /// <summary>Units beyond this distance are removed.</summary>
    const float MaxRemainDistance = 15;

    /// <summary>The ids of the existing units, by tile.</summary>
    readonly Dictionary<Vector2, List<uint>> activeStaticPrefabMap = [];
    readonly List<Vector2> tilesToRemove = [];
    Vector2? lastCenter;

    /// <summary>The records of all objects, by tile.</summary>
    public Dictionary<Vector2, List<Common_Creature>> staticPrefabMap { get; } = [];

    public StaticLayoutManager StaticLayoutManager { get; }

    public void ClearStaticPrefabs()
    {
        // The ids must be read before the map is cleared, since they are the only link to the
        // units to remove.
        foreach (uint objId in activeStaticPrefabMap.Values.SelectMany(objIds => objIds))
            RemoveUnitById(objId);
        activeStaticPrefabMap.Clear();
        staticPrefabMap.Clear();
        StaticLayoutManager.RemoveMapUnits();
        // Forces a full pass on the next update, even if the view still shows the same tile.
        lastCenter = null;
    }

    /// <summary>Adds and removes units after the view has moved to another tile.</summary>
    public void UpdateStaticPrefab()
    {
        // Returns before lastCenter is set, so the first pass still happens once the player and
        // the grid exist.
        if (!GameApp.Instance.UnitManager.HasPlayer || WorldMap?.WorldMapManager.worldGen is not { } grid)
            return;
        var middle = WorldMapManager.ScreenToWorldPos(new Vector2(Screen.Width / 2, Screen.Height / 2));
        var center = TileOf(grid, middle);
        if (center == lastCenter)
            return;
        lastCenter = center;
        foreach (var (tile, objIds) in activeStaticPrefabMap)
        {
            // With the centre at (6, 0), the tile (-9, 0) is 15 away and stays. At (7, 0) it is 16
            // away and goes.
            if (Vector2.Distance(tile, center) <= MaxRemainDistance)
                continue;
            objIds.ForEach(RemoveUnitById);
            tilesToRemove.Add(tile);
        }
        tilesToRemove.ForEach(tile => activeStaticPrefabMap.Remove(tile));
        tilesToRemove.Clear();
        for (float x = -MaxLoadDistance; x <= MaxLoadDistance; x++)
        {
            for (float y = -MaxLoadDistance; y <= MaxLoadDistance; y++)
            {
                var offset = new Vector2(x, y);
                // Cuts the square to a circle without its rim: (7, 7) is about 9.9 away and
                // counts, (6, 8) is exactly 10 and doesn't.
                if (offset.Length() < MaxLoadDistance)
                    CreateUnitsOn(center + offset);
            }
        }
    }

    void CreateUnitsOn(Vector2 tile)
    {
        if (!staticPrefabMap.TryGetValue(tile, out var entities) || activeStaticPrefabMap.ContainsKey(tile))
            return;
        // Marked before the units are created, so an object that fails isn't tried again until its
        // tile has been removed and comes back into range.
        activeStaticPrefabMap[tile] = entities.ConvertAll(entity => entity.UserObjId);
        foreach (var entity in entities)
        {
            if (!CreateUnit(entity, NoDrop, x: 0, y: 0, z: 0)
                || GameApp.Instance.UnitManager.GetUnitByObjId(entity.UserObjId) is not { Skin: { } skin } unit)
                continue;
            NightLamp.AddTo(unit);
            AutoPlayManager.Instance.InitAutoPlayBehaviour(unit);
            WorldMap!.MiniMap?.AddIconWithPrefab(
                entity.Prefab, (int)skin.Position.X * 100, (int)skin.Position.Z * 100, entity.UserObjId);
        }
    }

    static Vector2 TileOf(WorldMapGenerator grid, Vector3 position)
    {
        var tile = grid.WorldToTile(position);
        return new Vector2(tile.x, tile.y);
    }
}
