namespace Hooks;

/// <summary>Keeps the weaver out of a type: its methods can't be replaced and cost nothing extra.</summary>
/// <remarks>Types that open files or keep secrets have it too, so that no script makes them serve its own ends.</remarks>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Struct)]
public sealed class NotReplaceableAttribute : Attribute;
