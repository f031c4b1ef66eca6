using Engine;
using Engine.Scripting;
using Engine.Ui;

namespace Game;

/// <summary>A window that a script has created. Its events call functions of the script's table.</summary>
[ForScripts]
public class LuaWindow : Window
{
    Action<LuaWindow>? doHideAnimation;
    Action<LuaWindow>? doShowAnimation;
    Action<LuaWindow>? onShown;
    Action<LuaWindow, bool>? onHide;
    Action<LuaWindow>? onBringToFront;
    Action<LuaWindow>? onCloseBtnClick;

    /// <summary>Whether components are disposed without calling OnDestroy in their scripts.</summary>
    public static bool SkipOnDestroy { get; set; }

    /// <summary>Only names that end with "Wnd" are accepted; others are ignored.</summary>
    public new string Name
    {
        get => base.Name;
        set
        {
            if (value.EndsWith("Wnd", StringComparison.Ordinal))
                base.Name = value;
        }
    }

    /// <summary>Whether a window that is shown as a popup is disposed when the popup closes.</summary>
    public bool disposeIfPopup { get; set; } = true;

    /// <summary>Whether popups that this window has opened stay open when it closes.</summary>
    public bool ignoreTopPopup { get; set; }

    /// <summary>Looks up the script's functions. All of them are optional.</summary>
    public void ConnectLua(LuaTable? peerTable)
    {
        SetLuaPeer(peerTable);
        doHideAnimation = Find<Action<LuaWindow>>("DoHideAnimation");
        doShowAnimation = Find<Action<LuaWindow>>("DoShowAnimation");
        onShown = Find<Action<LuaWindow>>("OnShown");
        onHide = Find<Action<LuaWindow, bool>>("_OnHide");
        onBringToFront = Find<Action<LuaWindow>>("OnBringToFront");
        onCloseBtnClick = Find<Action<LuaWindow>>("OnCloseBtnClick");

        T? Find<T>(string name) where T : Delegate => peerTable?.Get<LuaFunction>(name)?.As<T>();
    }

    /// <summary>Fills the screen if the content has the size of a full screen. Otherwise, centers the window.</summary>
    public void ResolutionFit()
    {
        if (ContentPane is not { } content)
            return;
        if (content.PackageItem?.Size == new System.Numerics.Vector2(UISettings.DesignWidth, UISettings.DesignHeight))
        {
            MakeFullScreen();
            return;
        }
        IsPopup = true;
        CenterOnRoot();
    }

    public override void Dispose()
    {
        if (Disposed)
            return;
        base.Dispose();
        GUtility.UnInject(this);

        // The script and the window refer to each other, so neither Lua's garbage collector nor .NET's would free them.
        doHideAnimation = doShowAnimation = onShown = onBringToFront = onCloseBtnClick = null;
        onHide = null;
    }

    protected override void OnInit()
    {
        GUtility.Inject(this);
        CallLua("OnInit");
    }

    protected override void OnShown()
    {
        base.OnShown();
        Call(onShown, nameof(OnShown));
    }

    protected override void OnHide(bool isShowing)
    {
        base.OnHide(isShowing);
        RunSafely(nameof(OnHide), () => onHide?.Invoke(this, isShowing));
    }

    protected override void OnBringToFront()
    {
        if (!Call(onBringToFront, nameof(OnBringToFront)))
            base.OnBringToFront();
    }

    protected override void DoShowAnimation()
    {
        if (!Call(doShowAnimation, nameof(DoShowAnimation)))
            base.DoShowAnimation();
    }

    protected override void DoHideAnimation()
    {
        if (IsPopup)
            Root.HidePopup(this, keepOthers: ignoreTopPopup);
        if (!Call(doHideAnimation, nameof(DoHideAnimation)))
            base.DoHideAnimation();
    }

    protected override void closeEventHandler(EventContext context)
    {
        if (!Call(onCloseBtnClick, "OnCloseBtnClick"))
            GameApp.Instance.FairyManager.uiMgr?.CloseWindow(Name, dispose: true, withAnim: true);
    }

    /// <returns>Whether the script has such a function.</returns>
    bool Call(Action<LuaWindow>? function, string name)
    {
        if (function != null)
            RunSafely(name, () => function(this));
        return function != null;
    }

    void RunSafely(string name, Action call)
    {
        try
        {
            call();
        }
        catch (Exception e)
        {
            Log.Error($"{Name}窗口{name}出错", e); // "The window's function failed"
        }
    }
}
