using Game;

namespace ZERur;

public sealed class NodeTypeTreeAttribute(string treePath, string lang) : TypeTreeAttribute(treePath, lang);

public sealed class NodeDescriptionAttribute(string desc, string lang) : DescriptionAttribute(desc, lang);

/// <summary>Isn't offered in the menu.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class InvisibleNodeAttribute : Attribute;
