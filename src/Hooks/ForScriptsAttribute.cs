namespace Hooks;

/// <summary>Lets scripts use a type and its public members.</summary>
/// <remarks>Public members of marked types must not open files, processes or types by name, or expose secrets.</remarks>
[AttributeUsage(
    AttributeTargets.Class | AttributeTargets.Struct | AttributeTargets.Enum | AttributeTargets.Interface, Inherited = false)]
public sealed class ForScriptsAttribute : Attribute;
