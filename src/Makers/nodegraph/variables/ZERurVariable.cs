using Engine;

namespace ZERur;

/// <summary>A named value that the nodes of a graph share.</summary>
public abstract class ZERurVariable
{
    [Saved] bool _isGlobal;
    [Saved] string _name = "";
    [Saved] string _propertyMapping = "";
    [Saved] bool _isLst;

    public bool IsGlobal { get => _isGlobal; set => _isGlobal = value; }

    public string Name { get => _name; set => _name = value; }

    /// <summary>The full name of the variable's class. Graphs use it to group and save variables.</summary>
    public string PropertyMapping { get => _propertyMapping; set => _propertyMapping = value; }

    public ZERurBaseOverlord? PropertyMappingOwner { get; set; }

    public ZERurData? PropertyDataOwner { get; set; }

    public bool IsLst { get => _isLst; set => _isLst = value; }

    public virtual void InitializePropertyMapping(ZERurBaseOverlord overlord, ZERurData data)
    {
        PropertyMappingOwner = overlord;
        PropertyDataOwner = data;
        PropertyMapping = GetType().FullName!;
    }

    public abstract object? GetValue();

    /// <exception cref="InvalidCastException">The value has another type. The variable keeps its value.</exception>
    public abstract void SetValue(object? value);

    public virtual object? GetValue(int index) => null;

    public virtual void SetValue(int index, object? value) { }

    public virtual void RemoveAt(int index) { }

    public virtual void AddCapacity() { }

    public virtual int GetValueCount() => 0;

    /// <summary>Returns the variable as an entry of a Lua table.</summary>
    public abstract string SerializeContent(string name, int tabIndex);

    protected void ValueChanged()
    {
        if (PropertyMappingOwner is { Alive: true } && PropertyDataOwner != null)
            PropertyDataOwner.variableChanged = true;
    }

    protected static T? Convert<T>(object? value) => value switch
    {
        T converted => converted,
        null when default(T) is null => default,
        _ => throw new InvalidCastException($"{value ?? "Null"} isn't a {typeof(T).Name}"),
    };
}
