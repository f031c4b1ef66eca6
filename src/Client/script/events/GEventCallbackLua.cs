namespace Game;

/// <summary>The callbacks of a window for an event.</summary>
public sealed class GEventCallbackLua : LuaEventBase<GEventCallbackLua>
{
    /// <summary>The name of a named event.</summary>
    public string? name { get; set; }

    /// <summary>The id of a message.</summary>
    public uint net_cmd { get; set; }

    /// <summary>The ids of an object and its property.</summary>
    public (int Object, int Property) key { get; set; }

    public List<Action<GEvent>> callback { get; } = [];

    public override void poolRecycle()
    {
        (name, net_cmd, key) = (null, 0, default);
        callback.Clear();
        base.poolRecycle();
    }
}
