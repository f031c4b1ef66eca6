using System.Collections;
using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>Shows on a level's ground where something can be built, and where a task takes place.</summary>
public interface IMapBuild
{
    /// <summary>A stepwise task: loads the marks.</summary>
    IEnumerator Initial()
    {
        yield break;
    }

    void Destroy() { }

    /// <param name="minSpacing">How much room it needs to all sides.</param>
    /// <param name="unit">Shown in place of the template, if there is one.</param>
    BuildInfo ShowPlantingArea(Vector3 worldPos, string prefab, float minSpacing, string animation, UnitBase? unit) => default;

    /// <param name="rounding">It stands in the middle of a square.</param>
    BuildInfo ShowBuildArea(
        Vector3 worldPos, string prefab, float minSpacing, bool isWall, string animation, bool rounding, UnitBase? unit) =>
        default;

    /// <summary>The same for ground.</summary>
    BuildInfo ShowTileArea(Vector3 worldPos, string prefab, string animation) => default;

    BuildInfo HideBuildArea() => default;

    void DrawCircleArea(Vector3 center, float radius, Color color) { }

    void DrawRectangleArea(Vector3 center, float width, float height, Color color) { }

    void StopDrawingArea() { }
}

/// <summary>Where a building that is being placed would stand.</summary>
/// <param name="nextBuildPos">Where one more of them would go on from there.</param>
public readonly record struct BuildInfo(
    Vector3 buildPos, bool canBuild, Vector3 nextBuildPos, int rotation, SceneObject? buildObject, SceneObject? previewObject);

/// <summary>Nothing can be built.</summary>
sealed class NoMapBuild : IMapBuild;
