using System.Collections;
using System.Numerics;
using Engine.Graphics;

namespace Game;

/// <summary>A level's one way to its tile map, so that a kind of level can answer otherwise.</summary>
[ForScripts]
public interface IWorldMap
{
    WorldMapManager WorldMapManager { get; }

    /// <summary>A stepwise task: builds the map.</summary>
    IEnumerator Initial();

    /// <summary>Takes over the map that came with the level; false when none did.</summary>
    bool ReadMapdata();

    /// <summary>What one stands on there; land that is closed to the player counts as none.</summary>
    GROUND GetGroundUnderFeet(Vector3 worldPos);

    bool IsPassable(IMapUnit unit, Vector3 targetPos);

    /// <param name="detectedCollider">Who is in the way, if anybody is.</param>
    bool IsPassable(IMapUnit unit, Vector3 targetPos, out IMapUnit? detectedCollider);

    /// <summary>Walls and fences by where they stand.</summary>
    Dictionary<Vector2, IMapUnit> walls { get; }

    /// <summary>Whether a building fits there.</summary>
    /// <param name="minSpace">How much room it needs to all sides.</param>
    /// <param name="self">The building, when it is only moved.</param>
    bool CanPositionBuild(Vector3 worldPos, float minSpace, IMapUnit? self);

    /// <summary>The area that holds a unit back at its edge.</summary>
    IMapUnit? DetectedBlockTrigger(IMapUnit unit, Vector3 targetPos);

    List<Vector3> FindPathToArea(Vector3 startPos, Vector3 areaCener, float areaRadius, out bool result);

    /// <summary>A unit came, moved or became visible.</summary>
    void UnitChanged(IMapUnit unit);

    void UnitDestroyed(IMapUnit unit);

    /// <summary>Repaints a tile that the server has changed.</summary>
    /// <param name="remove">The ground is taken away.</param>
    void UpdateTile(int tileX, int tileY, GROUND ground, bool remove);

    /// <summary>For scripts.</summary>
    bool getServerMapData { get; set; }

    void SetSceneID(int sceneID_);

    /// <summary>Takes a packed map that came after the level.</summary>
    void SaveMapdata(byte[] mapdata, int width, int height);

    GridPoint ConvertWorldToCell(Vector3 pos);

    GROUND GetGroundUnderFeet(GridPoint cell);

    MapGround? GetGroundConfig(GROUND ground);

    /// <summary>Whether a tap there lets the player walk.</summary>
    bool PathFindingInvalid(Vector3 worldPos);

    /// <summary>Shows a building where it would stand. It hangs there until it is hidden.</summary>
    /// <param name="toInt">For scripts; all places are those of the grid.</param>
    /// <param name="controlGO">The unit, when one that stands is moved.</param>
    BuildInfo DrawBuildArea(
        Vector3 worldPos, string objName, float minSpace, bool toInt, bool isWall, string animationName, UnitBase? controlGO);

    /// <summary>Shows a floor on the tile where it would lie, until it is hidden.</summary>
    BuildInfo DrawBuildArea(Vector3 worldPos, string objName, string animationName);

    /// <summary>Shows a plant where it would stand, until it is hidden.</summary>
    BuildInfo DrawPlantingArea(Vector3 worldPos, string objName, float minSpace, string animationName, UnitBase? controlGO);

    BuildInfo HideBuildArea();

    /// <summary>Draws a line around a place until it is drawn elsewhere or ended; only levels with open land do.</summary>
    /// <param name="width">From the middle to the sides along x.</param>
    void DrawRectangleTaskArea(Vector3 center, float width, float height, Color lineColor);

    void DrawCircleTaskArea(Vector3 center, float radius, Color lineColor);

    void StopDrawingTaskArea();

    /// <summary>The next place that can be built on, as far as the land goes.</summary>
    Vector3 GetNearestRectPosition(Vector3 original);

    /// <summary>Each frame.</summary>
    void Update();

    void Destroy();

    /// <summary>The land as its player knows it; none where nobody can get lost.</summary>
    MiniMapGenerator? MiniMap { get; }
}
