using System.Globalization;
using Engine.Scripting;

namespace Game;

/// <summary>An event in the queue of <see cref="EventManager"/>.</summary>
public abstract class EventNodeBase
{
    /// <summary>
    /// Another event with the same key is rejected while this one waits, or while its window is open. An empty key allows all.
    /// </summary>
    public string key { get; protected set; } = "";

    /// <summary>
    /// Whether the event was lost when the queue was cleared, for example because the player left the world. Then its callback isn't
    /// called.
    /// </summary>
    public bool Dropped { get; internal set; }

    /// <summary>Called when the event has ended.</summary>
    protected Action? CallBack { get; set; }

    protected static UIManager? UiMgr => GameApp.Instance.FairyManager.uiMgr;

    /// <returns>Whether the arguments are valid.</returns>
    public virtual bool InitNode(object?[] args) => true;

    public abstract void StartAction();

    /// <summary>Checked in each frame while the event runs: whether it has ended.</summary>
    public virtual bool EndRequire() => false;

    public virtual void EndAction()
    {
        DestoryNode();
        GameApp.Instance.EventManager.DestoryEventNode(this);
    }

    /// <summary>Cleans up. It may be called twice.</summary>
    public virtual void DestoryNode() { }

    public void Update()
    {
        if (EndRequire())
            EndAction();
    }

    /// <summary>Calls the callback, and ends the event.</summary>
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

    /// <summary>Calls the callback only once, even if it throws.</summary>
    protected void InvokeCallBack()
    {
        var callBack = CallBack;
        CallBack = null;
        callBack?.Invoke();
    }

    /// <summary>Reads an id and an optional callback.</summary>
    protected bool ReadIdAndCallBack(object?[] args, out int id)
    {
        id = args.Length > 0 ? Integer(args[0]) : 0;
        CallBack = args.Length > 1 ? Function(args[1]) : null;
        return args.Length is 1 or 2;
    }

    /// <summary>Scripts pass all numbers as long or double.</summary>
    protected static int Integer(object? value) => Convert.ToInt32(value, CultureInfo.InvariantCulture);

    protected static string Text(object? value) => Convert.ToString(value, CultureInfo.InvariantCulture) ?? "";

    /// <summary>The text of a value as a <see cref="key"/>. All tables of scripts would have the same text, so they get none.</summary>
    protected static string KeyOf(object? value) => value is LuaTable ? "" : Text(value);

    protected static Action? Function(object? value) => value is LuaFunction script ? () => script.Call(null) : value as Action;

    protected static bool IsShowing(string window) => UiMgr?.IsWndShowing(window) == true;

    protected static void Open(string window) => UiMgr?.OpenWindow(window, withAnim: true);
}
