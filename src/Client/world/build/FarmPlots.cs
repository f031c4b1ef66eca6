namespace Game;

/// <summary>The decorations around farm plots: sticks and signs, or rocks and posts.</summary>
static class FarmPlots
{
    /// <summary>The decorations by the prefab of the plot.</summary>
    public static readonly Dictionary<string, Part[]> Edges = new()
    {
        ["slow_farmplot"] =
        [
            new("stick", "7", -1.5f, 0), new("stickright", "6", -1.2f, -0.5f), new("signleft", "4", -1, 0.5f),
            new("stickright", "6", -0.6f, -1), new("stickleft", "3", 0, -1), new("stick", "6", 0.6f, -1),
            new("stickright", "7", 1.2f, -0.5f), new("stickleft", "3", 1.5f, 0),
        ],
        ["fast_farmplot"] =
        [
            new("farmrocktall", "2", 1.57f, 0), new("farmrockflat", "8", 1.56f, 0.6f), new("farmrock", "1", 1.55f, -0.5f),
            new("farmrock", "1", 1.5f, 1.2f), new("farmrocktall", "2", 1.5f, -1.14f), new("fencepostright", "9", 1, -0.85f),
            new("farmrock", "1", 1, -1.21f), new("farmrock", "1", 0.9f, 1.25f), new("fencepost", "5", 0.5f, -0.85f),
            new("farmrockflat", "8", 0.31f, 1.22f), new("farmrockflat", "8", 0.2f, -1.19f),
            new("farmrocktall", "2", -1.56f, -0.5f), new("farmrockflat", "8", -1.56f, 0.6f), new("farmrocktall", "2", -1, 1.2f),
            new("farmrock", "1", -1.54f, 0), new("signleft", "4", -1, 0.5f), new("fencepostright", "9", 0, -0.85f),
            new("farmrockflat", "8", -1.5f, 1), new("farmrock", "1", -1, -1.22f), new("farmrocktall", "2", -0.39f, -1.2f),
            new("fencepost", "5", -1.2f, -0.85f), new("farmrocktall", "2", -1.5f, -1.2f), new("farmrock", "1", -0.39f, 1.21f),
            new("fencepost", "5", -0.7f, -0.85f),
        ],
    };

    /// <param name="Build">The name of its animation asset.</param>
    /// <param name="X">Relative to the centre of a plot that isn't rotated.</param>
    public sealed record Part(string Build, string Animation, float X, float Z);
}
