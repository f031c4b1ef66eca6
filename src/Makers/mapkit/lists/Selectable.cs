using Game;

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
}
