namespace Game;

/// <summary>Base of what stands in a <see cref="DynamicInfinityListRenderer"/>, and shows one thing after the other.</summary>
public abstract class DynamicInfinityItem : UIBase
{
    object? shown;

    /// <summary>Raised by those that can be chosen.</summary>
    public Action<DynamicInfinityItem>? OnSelectHandler { get; set; }

    /// <summary>It is about to show something else.</summary>
    public Action<DynamicInfinityItem>? OnUpdateDataHandler { get; set; }

    /// <summary>Its place in the list; none, and it can't be seen, while it isn't needed.</summary>
    public DynamicRect? DRect
    {
        get;
        set
        {
            field = value;
            Object.Active = value != null;
        }
    }

    /// <param name="data">None changes nothing.</param>
    public void SetData(object? data)
    {
        if (data == null)
            return;
        shown = data;
        OnUpdateDataHandler?.Invoke(this);
        OnRenderer();
    }

    public object? GetData() => shown;

    public T GetData<T>() => (T)shown!;

    /// <summary>Shows what was last set.</summary>
    protected virtual void OnRenderer() { }
}
