namespace Game;

/// <summary>
/// The tables of <see cref="WorldMapConfig"/> as an asset. Editing tools can offer the sizes and frequencies; the game ignores them.
/// </summary>
public sealed class ScriptableMapConfig
{
    public static readonly string[] MAP_SIZE_LABEL =
        ["tiny(50*50)", "small(70*70)", "medium(100*100)", "large(150*150)", "huge(256*256)"];

    public static readonly string[] MAP_SIZE = ["tiny", "small", "medium", "large", "huge"];

    /// <summary>How frequent something is on the map, with the factor.</summary>
    public static readonly string[] MAP_MULTIPLY_LABEL =
    [
        "never(0)", "rare(0.5)", "default(1)", "often(1.5)", "mostly(2.2)", "always(3)",
        "rare_1(0.1)", "rare_3(0.1)", "rare_5(0.1)", "rare_7(0.1)",
    ];

    public static readonly string[] MAP_MULTIPLY =
        ["never", "rare", "default", "often", "mostly", "always", "rare_1", "rare_3", "rare_5", "rare_7"];

    public List<MapTaskset> levels { get; set; } = [];

    public List<MapTask> tasks { get; set; } = [];

    public List<MapRoom> rooms { get; set; } = [];

    public List<MapGround> grounds { get; set; } = [];

    /// <summary>The index in <see cref="MAP_SIZE"/>.</summary>
    public int size { get; set; } = 2;

    /// <summary>The index in <see cref="MAP_MULTIPLY"/>.</summary>
    public int multiply { get; set; } = 2;
}
