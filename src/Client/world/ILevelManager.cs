using System.Collections;
using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>The part of the world that the player is in.</summary>
public interface ILevelManager : ILevelUnits
{
    /// <summary>The scene is there; the map may still be on its way.</summary>
    bool LevelLoadCompleted { get; }

    LevelTypeE LevelType => LevelTypeE.common;

    /// <summary>The ground around the player can't be seen yet.</summary>
    bool IsGroundLoading => false;

    /// <summary>The server holds the game.</summary>
    bool isPause => false;

    /// <summary>None until the level has begun to load.</summary>
    IWorldMap? WorldMap => null;

    /// <summary>What stands on the map without the server's doing, by tile.</summary>
    Dictionary<Vector2, List<Common_Creature>>? staticPrefabMap => null;

    StaticLayoutManager? StaticLayoutManager => null;

    /// <summary>None until the level's scene is there.</summary>
    CameraCtrl? CameraCtrl => null;

    /// <summary>Degrees that the camera turns to.</summary>
    float CameraTargetRotation { get; }

    /// <summary>A stepwise task: scene, map and camera.</summary>
    IEnumerator LoadLevel();

    /// <summary>A stepwise task: what belongs to the map and is not in the scene.</summary>
    IEnumerator LoadSceneComplete();

    /// <summary>Removes what stands on the map without the server's doing.</summary>
    void ClearStaticPrefabs() => staticPrefabMap?.Clear();

    void DestroyLevel();

    void Update();
}
