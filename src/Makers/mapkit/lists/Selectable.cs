namespace GKMap;

/// <summary>The Chinese label of a member in authoring tools.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public class SelectablePropAttribute(string name) : Attribute
{
    public string name { get; } = name;
}

/// <summary>An entry of a list from which authors choose.</summary>
public class Selectable
{
    [SelectableProp("数字ID")]
    public int index;

    /// <summary>Unique in the list. Saved records refer to entries by it.</summary>
    [SelectableProp("字符串ID")]
    public string id = "";

    /// <summary>Returns the entry's name in Lua tables. Empty without an id.</summary>
    public sealed override string ToString() =>
        id.Length == 0 ? "" : GKMapConfigData.GetConfig(GetType()) is { needPrefix: true } list ? $"{list.fileName}.{id}" : $"\"{id}\"";
}

// These classes add no properties, but tell the lists apart. The list of grounds uses Selectable itself.
public sealed class GROUND_LAYER : Selectable;

public sealed class GROUND_MATERIAL : Selectable;

public sealed class KEY : Selectable;

public sealed class LOCK : Selectable;

public sealed class STATIC_LAYOUT : Selectable;

public sealed class TAG : Selectable;

public sealed class NODE_TYPE : Selectable;

public sealed class NODE_INTERNAL_CONNECTION_TYPE : Selectable;
