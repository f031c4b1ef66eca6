namespace Hooks;

/// <summary>Keeps the weaver out of a type: its methods can't be replaced and cost nothing extra.</summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Struct)]
public sealed class NotReplaceableAttribute : Attribute;
