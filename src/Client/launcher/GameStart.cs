using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>Starts the game when its first scene opens: the host that outlives all scenes, with a new application root.</summary>
public sealed class GameStart : Component
{
    /// <summary>The scene that a program opens first, or a launcher when it has done its work.</summary>
    public const string SceneName = "SampleScene";

    /// <summary>Makes the scene known; the game's own assets are not there yet when it is opened.</summary>
    public static void RegisterScene() =>
        SceneLoader.Register(SceneName, () => new SceneObject(nameof(GameStart)).Add<GameStart>());

    protected override void OnStart()
    {
        GameLoop.Loading = static () => !GameApp.bInitialed || GameApp.isSyncLoading || GameApp.PlayerWaits;
        GCore.Instance?.GCoreStart(new GameApp { FirstQuality = DeviceInfoManager.Instance.GetFirstQuality });

        // A quiet game makes no garbage, so what the loading of a level took would stay for good.
        GameEvents.LevelMsg_LoadSceneComplete.Add(
            static () => GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive));
    }
}
