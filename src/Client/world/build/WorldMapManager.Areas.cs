using System.Numerics;
using Engine.Graphics;

namespace Game;

// The previews in build mode, and the outlines of areas for tasks.
public sealed partial class WorldMapManager
{
    MapBuild Build => worldPainter!.mapBuild!;

    public BuildInfo DrawPlantingArea(Vector3 worldPos, string objName, float minSpace, string animationName, UnitBase? controlGO) =>
        Build.ShowPlantingArea(worldPos, objName, minSpace, animationName, controlGO);

    /// <param name="toInt">Has no effect: all structures stand on a grid.</param>
    public BuildInfo DrawBuildArea(
        Vector3 worldPos, string objName, float minSpace, bool toInt, bool isWall, string animationName, UnitBase? controlGO) =>
        Build.ShowBuildArea(worldPos, objName, minSpace, isWall, animationName, controlGO);

    /// <summary>Shows a floor.</summary>
    /// <param name="animationName">Has no effect: floors don't move.</param>
    public BuildInfo DrawBuildArea(Vector3 worldPos, string objName, string animationName) => Build.ShowTileArea(worldPos, objName);

    public BuildInfo HideBuildArea() => Build.HideBuildArea();

    public void DrawCircleTaskArea(Vector3 center, float radius, Color lineColor) => Build.DrawCircleArea(center, radius, lineColor);

    /// <inheritdoc cref="MapBuild.DrawRectangleArea"/>
    public void DrawRectangleTaskArea(Vector3 center, float width, float height, Color lineColor) =>
        Build.DrawRectangleArea(center, width, height, lineColor);

    public void StopDrawingTaskArea() => Build.StopDrawingArea();
}
