using Engine;
using Engine.Scenes;
using Engine.Scripting;

namespace Game;

/// <summary>The windows of the game as a whole: what carries them, the scripts that drive them, and their quality.</summary>
public sealed partial class FairyUtils : Singleton<FairyUtils>, IFairyUtils
{
    SceneObject? fairyMain;

    public bool Paused { get; set; }

    public bool Inited { get; private set; }

    /// <summary>None before the scripts have made theirs.</summary>
    public UIManager? uiMgr { get; private set; }

    public void BeforeInit() => fairyMain = new SceneObject("FairyMain") { Persistent = true };

    public void Init()
    {
        fairyMain!.Add<LuaInstance>();
        var scripts = LuaInstance.luaEnv;
        if (scripts.Globals.Get<LuaFunction>("InitUI") is { } initUI)
            initUI.Call();
        else
            Log.Error("There are no scripts that show windows");
        if (scripts.Globals.Get<LuaTable>("uiMgr") is { } windows)
            uiMgr = new UIManager(windows);
        Inited = true;
    }

    public void Update() => LuaTimers.inst.Update();

    public void Destroy() => fairyMain?.DestroyNow();
}
