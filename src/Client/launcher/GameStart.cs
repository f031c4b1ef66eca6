using System.Collections;
using Engine;
using Engine.Display;
using Engine.Scenes;

namespace Game;

/// <summary>Starts the game when the game's first scene is opened.</summary>
public sealed class GameStart : Component
{
    /// <summary>
    /// The game's first scene. The launcher opens it after the update; programs without a launcher open it themselves.
    /// </summary>
    public const string SceneName = "SampleScene";

    /// <summary>The scene is created in code, because the game's assets aren't available yet when it is opened.</summary>
    public static void RegisterScene() =>
        SceneLoader.Register(SceneName, () => new SceneObject(nameof(GameStart)).Add<GameStart>());

    protected override void OnStart()
    {
        GameLoop.Loading = static () => !GameApp.bInitialed || GameApp.isSyncLoading || GameApp.PlayerWaits;
        GCore.Instance?.GCoreStart(new GameApp { FirstQuality = DeviceInfoManager.Instance.GetFirstQuality });
        StartRoutine(PrepareShaders());
    }

    /// <summary>Compiles the shaders while the player logs in, one in each frame. The first room needs most of them.</summary>
    static IEnumerator PrepareShaders()
    {
        while (!GameApp.bInitialed)
            yield return null;
        foreach (var shader in ShaderConst.Instance.LoadAll())
        {
            Screen.Gpu.Prepare(shader);
            yield return null;
        }
    }
}
