namespace Engine.Scenes;

/// <summary>
/// Everything on its object and below is drawn together, at the group's place among all others; sorting orders within
/// count only there. Of several groups above a renderer the nearest counts.
/// </summary>
[ForScripts]
public sealed class SortingGroup : Component
{
    /// <summary>Changes whenever a renderer's group may be another one.</summary>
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
