namespace Game;

/// <summary>The base of items in a <see cref="DynamicInfinityListRenderer"/>. An item is reused for different data.</summary>
public abstract class DynamicInfinityItem : UIBase
{
    object? shown;

    /// <summary>Raised by items that can be selected.</summary>
    public Action<DynamicInfinityItem>? OnSelectHandler { get; set; }

    /// <summary>Raised before the item shows other data.</summary>
    public Action<DynamicInfinityItem>? OnUpdateDataHandler { get; set; }

    /// <summary>The item's position in the list. Null while the item isn't used. It is invisible then.</summary>
    public DynamicRect? DRect
    {
        get;
        set
        {
            field = value;
            Object.Active = value != null;
        }
    }

    /// <param name="data">Ignored if it is null.</param>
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

    /// <summary>Shows the current data.</summary>
    protected virtual void OnRenderer() { }
}
