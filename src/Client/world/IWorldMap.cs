using System.Collections;
using System.Numerics;
using Engine.Graphics;

namespace Game;

/// <summary>All access to a level's tile map. Each type of level can change the rules.</summary>
[ForScripts]
public interface IWorldMap
{
    WorldMapManager WorldMapManager { get; }

    /// <summary>A coroutine that builds the map.</summary>
    IEnumerator Initial();

    /// <summary>Reads the map from the level data. False if there is none.</summary>
    bool ReadMapdata();

    /// <summary>The ground at a position. Locked land counts as <see cref="GROUND.IMPASSABLE"/>.</summary>
    GROUND GetGroundUnderFeet(Vector3 worldPos);

    /// <summary>Whether a position is on land that isn't locked.</summary>
    internal bool IsLand(Vector3 worldPos) => WorldMapManager.GroundWalkable(GetGroundUnderFeet(worldPos));

    bool IsPassable(IMapUnit unit, Vector3 targetPos);

    /// <param name="detectedCollider">The unit in the way, if any.</param>
    bool IsPassable(IMapUnit unit, Vector3 targetPos, out IMapUnit? detectedCollider);

    /// <summary>Walls and fences by position.</summary>
    Dictionary<Vector2, IMapUnit> walls { get; }

    /// <summary>Whether a building fits there.</summary>
    /// <param name="minSpace">The free space that it needs on each side.</param>
    /// <param name="self">The building itself, if it is being moved.</param>
    bool CanPositionBuild(Vector3 worldPos, float minSpace, IMapUnit? self);

    /// <summary>The area whose border would stop the unit there.</summary>
    IMapUnit? DetectedBlockTrigger(IMapUnit unit, Vector3 targetPos);

    List<Vector3> FindPathToArea(Vector3 startPos, Vector3 areaCener, float areaRadius, out bool result);

    /// <summary>A unit has appeared, moved or become visible.</summary>
    void UnitChanged(IMapUnit unit);

    void UnitDestroyed(IMapUnit unit);

    /// <summary>Applies a change from the server to a tile.</summary>
    /// <param name="remove">Whether the ground is removed.</param>
    void UpdateTile(int tileX, int tileY, GROUND ground, bool remove);

    /// <summary>Whether the map comes from the server instead of a file.</summary>
    bool getServerMapData { get; set; }

    void SetSceneID(int sceneID_);

    /// <summary>Reads a compressed map that arrived after the level.</summary>
    void SaveMapdata(byte[] mapdata, int width, int height);

    GridPoint ConvertWorldToCell(Vector3 pos);

    GROUND GetGroundUnderFeet(GridPoint cell);

    MapGround? GetGroundConfig(GROUND ground);

    /// <summary>Despite its name, true if the player can walk there with a click.</summary>
    bool PathFindingInvalid(Vector3 worldPos);

    /// <summary>Whether a position is at an open exit, where players wait for their team.</summary>
    bool IsAtExit(Vector3 position);

    /// <summary>Shows a preview of a building until it is hidden.</summary>
    /// <param name="toInt">Has no effect, because positions always snap to the grid.</param>
    /// <param name="controlGO">The unit, if an existing building is being moved.</param>
    BuildInfo DrawBuildArea(
        Vector3 worldPos, string objName, float minSpace, bool toInt, bool isWall, string animationName, UnitBase? controlGO);

    /// <summary>Shows a preview of a floor tile until it is hidden.</summary>
    BuildInfo DrawBuildArea(Vector3 worldPos, string objName, string animationName);

    /// <summary>Shows a preview of a plant until it is hidden.</summary>
    BuildInfo DrawPlantingArea(Vector3 worldPos, string objName, float minSpace, string animationName, UnitBase? controlGO);

    BuildInfo HideBuildArea();

    /// <summary>Draws a line around an area. Only works on maps where players can build.</summary>
    /// <param name="width">Half of the size along x.</param>
    /// <param name="height">Half of the size along z.</param>
    void DrawRectangleTaskArea(Vector3 center, float width, float height, Color lineColor);

    void DrawCircleTaskArea(Vector3 center, float radius, Color lineColor);

    void StopDrawingTaskArea();

    /// <summary>The nearest position inside the land.</summary>
    Vector3 GetNearestRectPosition(Vector3 original);

    void Update();

    void Destroy();

    /// <summary>The map that the player has explored. Null in levels without one.</summary>
    MiniMapGenerator? MiniMap { get; }
}
