namespace Game;

/// <summary>All that scripts want called for one event of one window.</summary>
public sealed class GEventCallbackLua : LuaEventBase<GEventCallbackLua>
{
    /// <summary>Of a named event.</summary>
    public string? name { get; set; }

    /// <summary>Of a server message.</summary>
    public uint net_cmd { get; set; }

    /// <summary>Whose property it is, and which.</summary>
    public (int Object, int Property) key { get; set; }

    public List<Action<GEvent>> callback { get; } = [];

    public override void poolRecycle()
    {
        (name, net_cmd, key) = (null, 0, default);
        callback.Clear();
        base.poolRecycle();
    }
}
