using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Scripting;
using Engine.Text;
using Engine.Ui;

namespace Game;

/// <summary>The windows of the game as a whole: what carries them, the scripts that drive them, and their quality.</summary>
[ForScripts]
public partial class FairyUtils
{
    SceneObject? fairyMain;
    GTextField? problems;

    /// <summary>For scripts.</summary>
    public static FairyUtils Instance => GameApp.Instance.FairyManager;

    /// <summary>Set by scripts: the world stands still, messages are handled on.</summary>
    public virtual bool Paused => Stage.Paused;

    public bool Inited { get; private set; }

    /// <summary>Why some of the scripts don't run, as the player sees it.</summary>
    public string Problems => problems?.Text ?? "";

    /// <summary>None before the scripts have made theirs.</summary>
    public UIManager? uiMgr { get; private set; }

    /// <summary>UI objects that wait to be shown again.</summary>
    public GObjectPool objPool { get; private set; } = new();

    /// <summary>Scene objects that wait to be shown in a window again.</summary>
    public GGraphWrapObjectPool? fxPool { get; private set; }

    /// <summary>Players of videos that wait for a component.</summary>
    public GMediaPlayerPool mediaPool { get; } = new();

    public virtual void BeforeInit()
    {
        fairyMain = new SceneObject("FairyMain", Stage.CameraObject.Transform);
        objPool = new GObjectPool(new SceneObject("_uiPool", fairyMain.Transform) { Active = false });
        fxPool = new GGraphWrapObjectPool(new SceneObject("_fxPool", fairyMain.Transform) { Active = false });
        UIHost.Current = new GameUIHost();
        IVideoPlayer.Make = static () => new VideoPlayer("vca:/set_sfx");
        UIObjectFactory.SetLoaderExtension(() => new AsyncLoader());
        Timers.Updated += LuaTimers.inst.Update;
        LowMemoryRegistry.Register(LowMemoryMode);
    }

    /// <summary>Starts the scripts and their windows.</summary>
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
                ShowDamage();
        }
        catch (LuaException e)
        {
            // Whatever window is missing, the rest of the game starts.
            Log.Error("Showing the first windows", e);
            ShowProblem(e.Message);
        }
        if (scripts.Get<LuaTable>("uiMgr") is { } windows)
            uiMgr = new UIManager(windows);
        Inited = true;
    }

    /// <summary>Shows above all windows why a script doesn't run: who writes one would look at an empty screen.</summary>
    /// <param name="text">Its first line is shown; the others are for the log.</param>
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

    /// <summary>Ends every window, as the end of a level does.</summary>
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

    /// <summary>From pixels, counted from the bottom left, to the design of windows, counted from the top left.</summary>
    public static Vector2 ScreenPos2FuiPos(Vector2 screenPos) =>
        new Vector2(screenPos.X - Stage.Instance.OffsetX, Screen.Height - screenPos.Y) / GRoot.ContentScaleFactor;

    /// <summary>Without scripts there is no window, no language and no look: nothing but this line.</summary>
    static void ShowDamage()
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

    /// <summary>Twice, as the first time may only begin to end what objects hold.</summary>
    static void CollectScriptGarbage()
    {
        LuaInstance.luaEnv.Collect();
        LuaInstance.luaEnv.Collect();
    }
}
