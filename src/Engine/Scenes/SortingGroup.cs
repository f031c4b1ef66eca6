namespace Engine.Scenes;

/// <summary>
/// Draws the object and its children together. Their sorting orders only apply within the group. If groups are nested, each
/// renderer belongs to the innermost one.
/// </summary>
[ForScripts]
public sealed class SortingGroup : Component
{
    /// <summary>Increased whenever renderers may have moved to another group.</summary>
    internal static int Version { get; private set; }

    internal static int RunningCount { get; private set; }

    public int SortingOrder { get; set; }

    internal static void TreeChanged() => Version++;

    protected override void OnEnabled()
    {
        RunningCount++;
        TreeChanged();
    }

    protected override void OnDisabled()
    {
        RunningCount--;
        TreeChanged();
    }
}
