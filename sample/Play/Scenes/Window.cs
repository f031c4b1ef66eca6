using Engine;
using Engine.Display;
using Engine.Scripting;
using Engine.Ui;
using Game;
using Scenes;

namespace Play.Scenes;

/// <summary>One of the game's windows with the example data that lies beside its script: no servers, no world.</summary>
public sealed class Window : TestScene
{
    protected override void Build()
    {
        GCore.Instance!.GCoreStart(new GameApp());
        Await(() => GameApp.bInitialed);
        GRoot.Instance.AddChildAt(WindowScene.Ground(), 0);
        ShowSubject();
    }

    /// <summary>Opens the subject in place of what is open, with all its pictures.</summary>
    public void ShowSubject()
    {
        ((LuaFunction)LuaInstance.luaEnv.Run("return require 'Example'")[0]!).Call(Subject);
        GRoot.Instance.LoadDefaultModels();
        Await(() => !GRoot.Instance.AwaitsPictures());
    }

    /// <summary>Frames don't wait meanwhile, so no time passes in tests: figures stand the same, however long it took.</summary>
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
