namespace Hooks;

/// <summary>Prevents scripts from replacing the methods of a type, which also makes them a little faster.</summary>
/// <remarks>Use it for types that open files or hold secrets.</remarks>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Struct)]
public sealed class NotReplaceableAttribute : Attribute;
