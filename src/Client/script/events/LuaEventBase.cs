using Engine.Ui;

namespace Game;

/// <summary>Something that scripts have registered for one of their windows.</summary>
/// <typeparam name="T">The deriving record itself.</typeparam>
public abstract class LuaEventBase<T> : ObjectPoolItem<T>
{
    /// <summary>The window or other component that it ends with.</summary>
    public GComponent? self { get; set; }

    public override void poolRecycle()
    {
        self = null;
        base.poolRecycle();
    }
}
