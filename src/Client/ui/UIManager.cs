using Engine.Scripting;

namespace Game;

/// <summary>Opens and closes windows by their names, which the scripts' own window manager <c>uiMgr</c> does.</summary>
/// <remarks>Its functions are fetched once. What it doesn't have does nothing here.</remarks>
[ForScripts]
public sealed class UIManager
{
    readonly LuaTable _self;
    readonly Action<LuaTable, string, bool>? _OpenWindow;
    readonly Action<LuaTable, string, bool, bool>? _CloseWindow;
    readonly Func<LuaTable, string, bool>? _IsWndShowing;
    readonly Action<LuaTable>? _HideAllWnds;
    readonly Action<LuaTable>? _ResumeWnds;

    public UIManager(LuaTable uiMgr)
    {
        _self = uiMgr;
        _OpenWindow = Find<Action<LuaTable, string, bool>>("OpenWindow");
        _CloseWindow = Find<Action<LuaTable, string, bool, bool>>("CloseWindow");
        _IsWndShowing = Find<Func<LuaTable, string, bool>>("IsShowing");
        _HideAllWnds = Find<Action<LuaTable>>("HideWndsExcept");
        _ResumeWnds = Find<Action<LuaTable>>("ResumeWnds");
    }

    public void OpenWindow(string name, bool withAnim) => _OpenWindow?.Invoke(_self, name, withAnim);

    public void CloseWindow(string name, bool dispose, bool withAnim) => _CloseWindow?.Invoke(_self, name, dispose, withAnim);

    public bool IsWndShowing(string name) => _IsWndShowing?.Invoke(_self, name) == true;

    public void HideAllWnds() => _HideAllWnds?.Invoke(_self);

    /// <summary>Shows again what <see cref="HideAllWnds"/> hid.</summary>
    public void ResumeWnds() => _ResumeWnds?.Invoke(_self);

    T? Find<T>(string name) where T : Delegate => _self.Get<LuaFunction>(name)?.As<T>();
}
