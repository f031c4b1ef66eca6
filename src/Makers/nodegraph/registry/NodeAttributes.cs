using Game;

namespace ZERur;

public sealed class NodeTypeTreeAttribute(string treePath, string lang) : TypeTreeAttribute(treePath, lang);

public sealed class NodeDescriptionAttribute(string desc, string lang) : DescriptionAttribute(desc, lang);

public sealed class NodeIconAttribute(string iconPath) : IconAttribute(iconPath);

/// <summary>What a node makes, for editors.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class NodeReturnAttribute(string returnType) : Attribute
{
    public string returnType { get; } = returnType;
}

/// <summary>Isn't offered in the menu.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class InvisibleNodeAttribute : Attribute;
