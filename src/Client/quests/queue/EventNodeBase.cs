using System.Globalization;
using Engine.Scripting;

namespace Game;

/// <summary>Something that claims the player's attention for a while. <see cref="EventManager"/> gives it its turn.</summary>
public abstract class EventNodeBase
{
    /// <summary>While one waits or runs, others with the same are refused; empty: none is.</summary>
    public string key { get; protected set; } = "";

    /// <summary>It was thrown away, for example because the player left the world: its caller won't be called back.</summary>
    public bool Dropped { get; internal set; }

    /// <summary>What its caller does when it is over.</summary>
    protected Action? CallBack { get; set; }

    protected static UIManager? UiMgr => GameApp.Instance.FairyManager.uiMgr;

    /// <returns>Whether it can do with them.</returns>
    public virtual bool InitNode(object?[] args) => true;

    public abstract void StartAction();

    /// <summary>Asked in each frame while it runs: whether it is over.</summary>
    public virtual bool EndRequire() => false;

    public virtual void EndAction()
    {
        DestoryNode();
        GameApp.Instance.EventManager.DestoryEventNode(this);
    }

    /// <summary>Gives back all that it holds. It may have done so before.</summary>
    public virtual void DestoryNode() { }

    public void Update()
    {
        if (EndRequire())
            EndAction();
    }

    /// <summary>Ends it, and lets its caller go on.</summary>
    internal void End()
    {
        try
        {
            InvokeCallBack();
        }
        finally
        {
            EndAction();
        }
    }

    /// <summary>Only once, even when it fails.</summary>
    protected void InvokeCallBack()
    {
        var callBack = CallBack;
        CallBack = null;
        callBack?.Invoke();
    }

    /// <summary>Reads the number of what is to be shown, and perhaps what the caller does afterwards.</summary>
    protected bool ReadNumber(object?[] args, out int number)
    {
        number = args.Length > 0 ? Integer(args[0]) : 0;
        CallBack = args.Length > 1 ? Function(args[1]) : null;
        return args.Length is 1 or 2;
    }

    /// <summary>Scripts send all numbers alike.</summary>
    protected static int Integer(object? value) => Convert.ToInt32(value, CultureInfo.InvariantCulture);

    protected static string Text(object? value) => Convert.ToString(value, CultureInfo.InvariantCulture) ?? "";

    protected static Action? Function(object? value) => value is LuaFunction script ? () => script.Call(null) : value as Action;

    protected static bool IsShowing(string window) => UiMgr?.IsWndShowing(window) == true;

    protected static void Open(string window) => UiMgr?.OpenWindow(window, withAnim: true);
}
