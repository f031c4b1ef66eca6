namespace Hooks;

/// <summary>Scripts reach the type by its name, and all that is public in it. Others they neither make nor call.</summary>
/// <remarks>Scripts may come from anywhere: nothing public in a marked type opens files, processes, types by name or secrets.</remarks>
[AttributeUsage(
    AttributeTargets.Class | AttributeTargets.Struct | AttributeTargets.Enum | AttributeTargets.Interface, Inherited = false)]
public sealed class ForScriptsAttribute : Attribute;
