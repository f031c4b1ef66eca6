using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>How a piece hangs at the pointer now.</summary>
/// <param name="buildPos">Where it would stand.</param>
/// <param name="canBuild">Whether it may.</param>
/// <param name="nextBuildPos">Where the next one of a row would follow.</param>
/// <param name="rotation">Degrees about the vertical axis.</param>
[ForScripts]
public readonly record struct BuildInfo(
    Vector3 buildPos, bool canBuild, Vector3 nextBuildPos, int rotation, SceneObject? buildObject, GeneralGameObject? previewObject);
