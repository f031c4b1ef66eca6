using Engine.Ui;

namespace Game;

/// <summary>The base of callbacks that belong to a window.</summary>
/// <typeparam name="T">The derived class.</typeparam>
public abstract class LuaEventBase<T> : ObjectPoolItem<T>
{
    /// <summary>The window or other component to which the callbacks belong.</summary>
    public GComponent? self { get; set; }

    public override void poolRecycle()
    {
        self = null;
        base.poolRecycle();
    }
}
