namespace Game;

/// <summary>A timer of a script.</summary>
public sealed class Lua_Anymous_T : LuaEventBase<Lua_Anymous_T>
{
    public float interval { get; private set; }

    /// <summary>The number of remaining calls. Unlimited if 0 or less.</summary>
    public int repeat { get; set; }

    public object? param { get; private set; }

    public float elapsed { get; set; }

    /// <summary>Whether it is removed in the next update.</summary>
    public bool deleted { get; set; }

    public void set(float interval, int repeat, object? param) =>
        (this.interval, this.repeat, this.param, elapsed) = (interval, repeat, param, 0);

    public override void poolRecycle()
    {
        set(0, 0, null);
        deleted = false;
        base.poolRecycle();
    }
}
