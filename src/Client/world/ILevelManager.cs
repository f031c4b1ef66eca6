using System.Collections;
using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>The current level.</summary>
public interface ILevelManager : ILevelUnits
{
    /// <summary>Whether the scene is loaded. The map may still be loading.</summary>
    bool LevelLoadCompleted { get; }

    LevelTypeE LevelType => LevelTypeE.common;

    /// <summary>Whether the ground around the player is still loading.</summary>
    bool IsGroundLoading => false;

    /// <summary>Whether the server has paused the game.</summary>
    bool isPause => false;

    /// <summary>Null until the level starts to load.</summary>
    IWorldMap? WorldMap => null;

    /// <summary>The map's own objects, which the server doesn't know, by tile.</summary>
    Dictionary<Vector2, List<Common_Creature>>? staticPrefabMap => null;

    StaticLayoutManager? StaticLayoutManager => null;

    /// <summary>Null until the scene is loaded.</summary>
    CameraCtrl? CameraCtrl => null;

    /// <summary>The camera's heading after its current turn, in degrees.</summary>
    float CameraTargetRotation { get; }

    /// <summary>A coroutine that loads the scene, the map and the camera.</summary>
    IEnumerator LoadLevel();

    /// <summary>A coroutine that loads the parts of the map that the scene doesn't contain.</summary>
    IEnumerator LoadSceneComplete();

    /// <summary>Removes the map's own objects.</summary>
    void ClearStaticPrefabs() => staticPrefabMap?.Clear();

    void DestroyLevel();

    void Update();
}
