using Game;

namespace ZERur;

public sealed class NodeTypeTreeAttribute(string treePath, string lang) : TypeTreeAttribute(treePath, lang);

public sealed class NodeDescriptionAttribute(string desc, string lang) : DescriptionAttribute(desc, lang);

public sealed class NodeIconAttribute(string iconPath) : IconAttribute(iconPath);

/// <summary>The type of a node's output, for editors.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class NodeReturnAttribute(string returnType) : Attribute
{
    public string returnType { get; } = returnType;
}

/// <summary>Hides a node from the menu.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class InvisibleNodeAttribute : Attribute;
