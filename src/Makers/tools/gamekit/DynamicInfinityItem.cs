namespace Game;

/// <summary>Base of what stands in a <see cref="DynamicInfinityListRenderer"/>, and shows one thing after the other.</summary>
public abstract class DynamicInfinityItem : UIBase
{
    /// <summary>Its place in the list; below 0 while it isn't needed.</summary>
    public int Index { get; internal set; } = -1;

    public object? Data { get; private set; }

    public void SetData(object data)
    {
        Data = data;
        OnRenderer();
    }

    /// <summary>Shows the <see cref="Data"/>.</summary>
    protected abstract void OnRenderer();
}
