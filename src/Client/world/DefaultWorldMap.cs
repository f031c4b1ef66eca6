/*
 * Implements a map by passing most calls on to its WorldMapManager, or to the colliders and path
 * finding that the manager holds. Subclasses change the rules by overriding the virtual members,
 * while HasOpenLand decides whether walls are listed and task areas drawn. Questions about
 * passage, building and paths need the colliders or path finding to exist already. Update and
 * Destroy pass on the life cycle, and Destroy also ends the mini map.
 */
using System.Collections;
using System.Numerics;
using Engine.Graphics;

namespace Game;

/// <summary>A tile map without special rules.</summary>
[ForScripts]
public class DefaultWorldMap : IWorldMap
{
    public DefaultWorldMap() : this(static map => new MiniMapGenerator(map)) { }

    /// <summary>
    /// The factory receives this map before the constructor body of a subclass has run, so it must
    /// not rely on anything set there. If it returns null, the map has no mini map.
    /// </summary>
    protected DefaultWorldMap(Func<IWorldMap, MiniMapGenerator?> createMiniMap) => MiniMap = createMiniMap(this);

    /// <summary>
    /// The other members reach the manager through this property, so an override replaces it for
    /// them, too.
    /// </summary>
    public virtual WorldMapManager WorldMapManager { get; } = new();

    /// <summary>Whether players can build on this map.</summary>
    protected virtual bool HasOpenLand => false;

    public MiniMapGenerator? MiniMap { get; }

    /// <summary>
    /// The caller has to step through the returned enumerator for the work to proceed.
    /// </summary>
    public virtual IEnumerator Initial() => WorldMapManager.Init();

    public virtual bool ReadMapdata() => WorldMapManager.ReadMapdata();

    public virtual GROUND GetGroundUnderFeet(Vector3 worldPos) => WorldMapManager.GetGroundUnderFeet(worldPos);

    /// <summary>
    /// The colliders must exist by now; the "!" checks nothing at run time.
    /// </summary>
    public virtual bool IsPassable(IMapUnit unit, Vector3 targetPos) => WorldMapManager.mapColliders!.IsPassable(unit, targetPos);

    public virtual bool IsPassable(IMapUnit unit, Vector3 targetPos, out IMapUnit? detectedCollider) =>
        WorldMapManager.mapColliders!.IsPassable(unit, targetPos, out detectedCollider);

    /// <summary>Empty on maps where players can't build.</summary>
    public Dictionary<Vector2, IMapUnit> walls => HasOpenLand ? WorldMapManager.mapColliders!.walls : [];

    public virtual bool CanPositionBuild(Vector3 worldPos, float minSpace, IMapUnit? self) =>
        WorldMapManager.mapColliders!.CanPositionBuild(worldPos, minSpace, self);

    public virtual IMapUnit? DetectedBlockTrigger(IMapUnit unit, Vector3 targetPos) =>
        WorldMapManager.mapColliders!.DetectedBlockTrigger(unit, targetPos);

    public virtual List<Vector3> FindPathToArea(Vector3 startPos, Vector3 areaCener, float areaRadius, out bool result) =>
        WorldMapManager.pathFinding!.FindPathToArea(startPos, areaCener, areaRadius, out result);

    /// <summary>
    /// Unlike the questions above, reports about units are ignored while there are no colliders.
    /// </summary>
    public virtual void UnitChanged(IMapUnit unit) => WorldMapManager.mapColliders?.UnitChanged(unit);

    public virtual void UnitDestroyed(IMapUnit unit) => WorldMapManager.mapColliders?.UnitDestroyed(unit);

    /// <summary>
    /// The manager expects the last two arguments in the opposite order.
    /// </summary>
    public void UpdateTile(int tileX, int tileY, GROUND ground, bool remove) =>
        WorldMapManager.UpdateTile(tileX, tileY, remove, ground);

    public virtual bool getServerMapData { get; set; } = true;

    public void SetSceneID(int sceneID_) => WorldMapManager.sceneID = sceneID_;

    /// <summary>
    /// Drops the data; only an override can keep it.
    /// </summary>
    public virtual void SaveMapdata(byte[] mapdata, int width, int height) { }

    public virtual GridPoint ConvertWorldToCell(Vector3 pos) => WorldMapManager.ConvertWorldToCell(pos);

    public virtual GROUND GetGroundUnderFeet(GridPoint cell) => WorldMapManager.GetGroundUnderFeet(cell);

    /// <summary>
    /// Gives the same answer for every position unless a subclass overrides it.
    /// </summary>
    public virtual bool PathFindingInvalid(Vector3 worldPos) => true;

    public virtual bool IsAtExit(Vector3 position) => false;

    /// <summary>
    /// Without an override, the position comes back unchanged.
    /// </summary>
    public virtual Vector3 GetNearestRectPosition(Vector3 original) => original;

    public BuildInfo DrawBuildArea(
        Vector3 worldPos, string objName, float minSpace, bool toInt, bool isWall, string animationName, UnitBase? controlGO) =>
        WorldMapManager.DrawBuildArea(worldPos, objName, minSpace, toInt, isWall, animationName, controlGO);

    public BuildInfo DrawBuildArea(Vector3 worldPos, string objName, string animationName) =>
        WorldMapManager.DrawBuildArea(worldPos, objName, animationName);

    public BuildInfo DrawPlantingArea(
        Vector3 worldPos, string objName, float minSpace, string animationName, UnitBase? controlGO) =>
        WorldMapManager.DrawPlantingArea(worldPos, objName, minSpace, animationName, controlGO);

    public BuildInfo HideBuildArea() => WorldMapManager.HideBuildArea();

    public void DrawRectangleTaskArea(Vector3 center, float width, float height, Color lineColor)
    {
        // Without open land, the request is ignored and the caller isn't told.
        if (HasOpenLand)
            WorldMapManager.DrawRectangleTaskArea(center, width, height, lineColor);
    }

    public void DrawCircleTaskArea(Vector3 center, float radius, Color lineColor)
    {
        if (HasOpenLand)
            WorldMapManager.DrawCircleTaskArea(center, radius, lineColor);
    }

    /// <summary>
    /// Needs no check for open land, unlike the two methods that draw.
    /// </summary>
    public void StopDrawingTaskArea() => WorldMapManager.StopDrawingTaskArea();

    public MapGround? GetGroundConfig(GROUND ground) => WorldMapManager.GetGroundConfig(ground);

    public virtual void Update() => WorldMapManager.Update();

    public virtual void Destroy()
    {
        // The mini map was made from this map, so it is disposed of before the manager is
        // destroyed.
        MiniMap?.Dispose();
        WorldMapManager.Destroy();
    }
}
