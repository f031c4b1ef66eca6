namespace GKMap;

/// <summary>What makers who read Chinese see in place of a member's name.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public class SelectablePropAttribute(string name) : Attribute
{
    public string name { get; } = name;
}

/// <summary>One entry of a list from which makers choose.</summary>
public class Selectable
{
    /// <summary>Its number in the list.</summary>
    [SelectableProp("数字ID")]
    public int index;

    /// <summary>By which whoever chose it remembers it.</summary>
    [SelectableProp("字符串ID")]
    public string id = "";

    /// <summary>As Lua tables name it; empty without an id.</summary>
    public sealed override string ToString() =>
        id.Length == 0 ? "" : GKMapConfigData.GetConfig(GetType()) is { needPrefix: true } list ? $"{list.fileName}.{id}" : $"\"{id}\"";
}

// Of these there is no more to say than that they are there. Grounds are plain entries: their kinds are the game's own.
public sealed class GROUND_LAYER : Selectable;

public sealed class GROUND_MATERIAL : Selectable;

public sealed class KEY : Selectable;

public sealed class LOCK : Selectable;

public sealed class STATIC_LAYOUT : Selectable;

public sealed class TAG : Selectable;

public sealed class NODE_TYPE : Selectable;

public sealed class NODE_INTERNAL_CONNECTION_TYPE : Selectable;
