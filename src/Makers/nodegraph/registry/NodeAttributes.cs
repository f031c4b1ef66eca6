namespace ZERur;

/// <summary>Where a node class stands in the menu of a language; "/" parts the levels.</summary>
[AttributeUsage(AttributeTargets.Class, AllowMultiple = true, Inherited = false)]
public sealed class NodeTypeTreeAttribute(string treePath, string lang) : Attribute
{
    public string treePath { get; } = treePath;
    public string lang { get; } = lang;
}

[AttributeUsage(AttributeTargets.Class, AllowMultiple = true, Inherited = false)]
public sealed class NodeDescriptionAttribute(string desc, string lang) : Attribute
{
    public string desc { get; } = desc;
    public string lang { get; } = lang;
}

/// <summary>Isn't offered in the menu.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class InvisibleNodeAttribute : Attribute;
