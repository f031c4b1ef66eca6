/*
 * Passes requests to mark the ground on to the map build object of the current painter, and keeps
 * no state of its own. Build and planting areas hand back the BuildInfo they get, while task areas
 * return nothing.
 */
using System.Numerics;
using Engine.Graphics;

namespace Game;

// For scripts: what is marked on the ground while the player builds or has a task.
public sealed partial class WorldMapManager
{
    /// <summary>
    /// Looked up on each call, because Destroy drops the painter. Before Init has created one,
    /// calls here fail with a null reference.
    /// </summary>
    IMapBuild MapBuild => worldPainter!.mapBuild!;

    public BuildInfo DrawPlantingArea(Vector3 worldPos, string prefab, float minSpacing, string animation, UnitBase? unit) =>
        MapBuild.ShowPlantingArea(worldPos, prefab, minSpacing, animation, unit);

    /// <summary>
    /// The two bools change places on the way.
    /// </summary>
    public BuildInfo DrawBuildArea(
        Vector3 worldPos, string prefab, float minSpacing, bool rounding, bool isWall, string animation, UnitBase? unit) =>
        MapBuild.ShowBuildArea(worldPos, prefab, minSpacing, isWall, animation, rounding, unit);

    public BuildInfo DrawBuildArea(Vector3 worldPos, string prefab, string animation) =>
        MapBuild.ShowTileArea(worldPos, prefab, animation);

    public BuildInfo HideBuildArea() => MapBuild.HideBuildArea();

    public void DrawCircleTaskArea(Vector3 center, float radius, Color color) => MapBuild.DrawCircleArea(center, radius, color);

    public void DrawRectangleTaskArea(Vector3 center, float width, float height, Color color) =>
        MapBuild.DrawRectangleArea(center, width, height, color);

    public void StopDrawingTaskArea() => MapBuild.StopDrawingArea();
}
