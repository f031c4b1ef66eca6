using Engine;
using Engine.Display;
using Engine.Scripting;
using Engine.Ui;
using Game;
using Scenes;

namespace Play.Scenes;

/// <summary>One of the game's windows with its example data, without servers or a world.</summary>
public sealed class Window : TestScene
{
    protected override void Build()
    {
        GCore.Instance!.GCoreStart(new GameApp());
        Await(() => GameApp.bInitialed);
        GRoot.Instance.AddChildAt(WindowScene.Ground(), 0);
        ShowSubject();
    }

    /// <summary>Replaces the open window with the one that <see cref="TestScene.Subject"/> names, and waits for its images.</summary>
    public void ShowSubject()
    {
        ((LuaFunction)LuaInstance.luaEnv.Run("return require 'Example'")[0]!).Call(Subject);
        GRoot.Instance.LoadDefaultModels();
        Await(() => !GRoot.Instance.AwaitsPictures());
    }

    /// <summary>Runs frames without pauses. No time passes then in tests, so the poses of figures don't depend on loading times.</summary>
    static void Await(Func<bool> condition)
    {
        int frameRate = Screen.TargetFrameRate;
        while (!condition())
        {
            Screen.TargetFrameRate = 0;
            GameLoop.Step();
        }
        Screen.TargetFrameRate = frameRate;
    }
}
