using Engine;
using Engine.Scripting;
using Engine.Ui;

namespace Game;

/// <summary>A window that a script has made. What happens to it is passed on to functions of the script's table.</summary>
[ForScripts]
public class LuaWindow : Window
{
    Action<LuaWindow>? doHideAnimation;
    Action<LuaWindow>? doShowAnimation;
    Action<LuaWindow>? onShown;
    Action<LuaWindow, bool>? onHide;
    Action<LuaWindow>? onBringToFront;
    Action<LuaWindow>? onCloseBtnClick;

    /// <summary>Components end without telling their scripts.</summary>
    public static bool SkipOnDestroy { get; set; }

    /// <summary>Ends with "Wnd"; other names are ignored.</summary>
    public new string Name
    {
        get => base.Name;
        set
        {
            if (value.EndsWith("Wnd", StringComparison.Ordinal))
                base.Name = value;
        }
    }

    /// <summary>Ends with the popup that it is shown as.</summary>
    public bool disposeIfPopup { get; set; } = true;

    /// <summary>Popups that it has opened stay when it closes.</summary>
    public bool ignoreTopPopup { get; set; }

    /// <summary>Its functions are fetched once; it can do without any of them.</summary>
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

    /// <summary>Fills the screen if it was drawn for a whole one, and stands in its middle otherwise.</summary>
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

        // Script and window hold each other, which neither collector sees.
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
        Guard(nameof(OnHide), () => onHide?.Invoke(this, isShowing));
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
            Guard(name, () => function(this));
        return function != null;
    }

    void Guard(string name, Action call)
    {
        try
        {
            call();
        }
        catch (Exception e)
        {
            Log.Error($"{Name}窗口{name}出错", e);
        }
    }
}
