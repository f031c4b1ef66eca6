using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Scripting;
using Engine.Text;
using Engine.Ui;

namespace Game;

/// <summary>Starts the UI and its scripts, and manages UI packages, pools and quality.</summary>
[ForScripts]
public partial class FairyUtils
{
    SceneObject? fairyMain;
    GTextField? problems;

    public static FairyUtils Instance => GameApp.Instance.FairyManager;

    /// <summary>Whether scripts have paused the world. Messages are still handled.</summary>
    public virtual bool Paused => Stage.Paused;

    public bool Inited { get; private set; }

    /// <summary>The script errors that are shown on the screen.</summary>
    public string Problems => problems?.Text ?? "";

    /// <summary>Null until the scripts are running.</summary>
    public UIManager? uiMgr { get; private set; }

    /// <summary>Unused UI objects.</summary>
    public GObjectPool objPool { get; private set; } = new();

    /// <summary>Unused scene objects for windows.</summary>
    public GGraphWrapObjectPool? fxPool { get; private set; }

    /// <summary>Unused video players.</summary>
    public GMediaPlayerPool mediaPool { get; } = new();

    public virtual void BeforeInit()
    {
        fairyMain = new SceneObject("FairyMain", Stage.CameraObject.Transform);
        objPool = new GObjectPool(new SceneObject("_uiPool", fairyMain.Transform) { Active = false });
        fxPool = new GGraphWrapObjectPool(new SceneObject("_fxPool", fairyMain.Transform) { Active = false });
        UIHost.Current = new GameUIHost();
        IVideoPlayer.Create = static () => new VideoPlayer("vca:/set_sfx");
        UIObjectFactory.SetLoaderExtension(() => new AsyncLoader());
        Timers.Updated += LuaTimers.inst.Update;
        LowMemoryRegistry.Register(LowMemoryMode);
    }

    /// <summary>Starts the scripts, which open the first windows.</summary>
    public virtual void Init()
    {
        if (fairyMain!.Add<LuaInstance>().Failure is { } failure)
            ShowProblem(failure.Message);
        var scripts = LuaInstance.luaEnv.Globals;
        registerPackage = scripts.Get<LuaFunction>("RegisterPackage")?.As<Action<string>>();
        try
        {
            if (scripts.Get<LuaFunction>("InitUI") is { } initUI)
                initUI.Call();
            else
                ShowMissingScripts();
        }
        catch (LuaException e)
        {
            // The rest of the game can start without these windows.
            Log.Error("The first windows can't be shown", e);
            ShowProblem(e.Message);
        }
        if (scripts.Get<LuaTable>("uiMgr") is { } windows)
            uiMgr = new UIManager(windows);
        Inited = true;
    }

    /// <summary>Shows a script error above all windows. Otherwise, the script's author would only see an empty screen.</summary>
    /// <param name="text">Only the first line is shown.</param>
    public void ShowProblem(string text)
    {
        if (problems == null)
        {
            problems = new GTextField
            {
                XY = new Vector2(16, 16),
                Touchable = false,
                TextFormat = TextStyle.Default with { Color = Color.White, OutlineWidth = 2 },
            };
            Stage.Instance.AddChild(problems.DisplayObject);
        }
        problems.Text += text.Split('\n')[0] + "\n";
    }

    public virtual void Update() => GObjectExtension.Update();

    public virtual void Destroy()
    {
        Timers.Updated -= LuaTimers.inst.Update;
        fairyMain?.DestroyNow();
        Stage.Close();
    }

    /// <summary>Closes all windows, for example when the player leaves a level.</summary>
    public virtual void ForceCloseAllWnds()
    {
        LuaInstance.luaEnv.Run("local pack = require('PackManager'); pack.ForceCloseWnds();");
        fxPool?.Clear();
        CollectScriptGarbage();
    }

    public void LowMemoryMode()
    {
        objPool.Clear();
        fxPool?.Clear();
        CollectScriptGarbage();
    }

    /// <summary>Converts a screen position in pixels, from the bottom left, to UI coordinates, from the top left.</summary>
    public static Vector2 ScreenPos2FuiPos(Vector2 screenPos) =>
        new Vector2(screenPos.X - Stage.Instance.OffsetX, Screen.Height - screenPos.Y) / GRoot.ContentScaleFactor;

    /// <summary>Without scripts, there are no windows and no translations, so this text is in English.</summary>
    static void ShowMissingScripts()
    {
        Log.Error("There are no scripts that show windows");
        var text = new GTextField
        {
            Text = "The game's files are damaged or missing. Please install the game again.",
            TextFormat = TextStyle.Default with { Size = 24, Color = Color.White },
        };
        GRoot.Instance.AddChild(text);
        text.Center();
        text.AddRelation(GRoot.Instance, RelationType.Center);
        text.AddRelation(GRoot.Instance, RelationType.Middle);
    }

    /// <summary>Collects twice, because the first collection may only run finalizers, which release more objects.</summary>
    static void CollectScriptGarbage()
    {
        LuaInstance.luaEnv.Collect();
        LuaInstance.luaEnv.Collect();
    }
}
