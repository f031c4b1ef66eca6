using Engine.Scripting;

namespace Game;

/// <summary>Opens and closes windows by name, using the scripts' window manager <c>uiMgr</c>.</summary>
/// <remarks>Methods do nothing if the script doesn't have the function.</remarks>
[ForScripts]
public sealed class UIManager
{
    readonly LuaTable self;
    readonly Action<LuaTable, string, bool>? openWindow;
    readonly Action<LuaTable, string, bool, bool>? closeWindow;
    readonly Func<LuaTable, string, bool>? isWndShowing;
    readonly Action<LuaTable>? hideAllWnds;
    readonly Action<LuaTable>? resumeWnds;

    public UIManager(LuaTable uiMgr)
    {
        self = uiMgr;
        openWindow = Find<Action<LuaTable, string, bool>>("OpenWindow");
        closeWindow = Find<Action<LuaTable, string, bool, bool>>("CloseWindow");
        isWndShowing = Find<Func<LuaTable, string, bool>>("IsShowing");
        hideAllWnds = Find<Action<LuaTable>>("HideWndsExcept");
        resumeWnds = Find<Action<LuaTable>>("ResumeWnds");
    }

    public void OpenWindow(string name, bool withAnim) => openWindow?.Invoke(self, name, withAnim);

    public void CloseWindow(string name, bool dispose, bool withAnim) => closeWindow?.Invoke(self, name, dispose, withAnim);

    public bool IsWndShowing(string name) => isWndShowing?.Invoke(self, name) == true;

    public void HideAllWnds() => hideAllWnds?.Invoke(self);

    /// <summary>Shows the windows again that <see cref="HideAllWnds"/> has hidden.</summary>
    public void ResumeWnds() => resumeWnds?.Invoke(self);

    T? Find<T>(string name) where T : Delegate => self.Get<LuaFunction>(name)?.As<T>();
}
