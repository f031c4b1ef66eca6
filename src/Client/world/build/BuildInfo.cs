using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>The current state of a building preview.</summary>
/// <param name="buildPos">The position on the grid.</param>
/// <param name="canBuild">Whether it can be built there.</param>
/// <param name="nextBuildPos">The position for the next building of a row.</param>
/// <param name="rotation">In degrees.</param>
/// <param name="buildObject">The visible object of <paramref name="previewObject"/>.</param>
[ForScripts]
public readonly record struct BuildInfo(
    Vector3 buildPos, bool canBuild, Vector3 nextBuildPos, int rotation, SceneObject? buildObject, GeneralGameObject? previewObject);
