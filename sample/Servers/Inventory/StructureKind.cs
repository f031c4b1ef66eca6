using Tovrin;

namespace Servers;

/// <summary>The rules for a kind of structure.</summary>
sealed record StructureKind
{
    /// <summary>By name.</summary>
    public static IReadOnlyDictionary<string, StructureKind> All { get; } = Json.Table<Dictionary<string, StructureKind>>("structures")
        .ToDictionary(row => row.Key, row => row.Value with
        {
            Figure = row.Value.Figure.Length > 0 ? row.Value.Figure : row.Key,
            Craft = row.Value.Craft == null ? null : row.Value.Craft with { Needs = row.Value.Needs },
        });

    /// <summary>The figure that clients draw. By default, it has the same name.</summary>
    public string Figure { get; init; } = "";

    /// <summary>The animation that the figure usually plays.</summary>
    public string Picture { get; init; } = "idle";

    /// <summary>What it takes to craft or build it.</summary>
    public Dictionary<string, int> Needs { get; init; } = [];

    /// <summary>Null if players can't craft it; some structures can only be built at home.</summary>
    public Recipe? Craft { get; init; }

    /// <summary>The figures that players can choose, with their ids in the client's table.</summary>
    public Dictionary<string, int> Looks { get; init; } = [];

    /// <summary>
    /// Whether it is part of a fence. Fences that are seen straight from the front or side have another figure, whose name ends with
    /// "_thin".
    /// </summary>
    public bool Joins { get; init; }

    /// <summary>The animation of a gate that hangs on its right post.</summary>
    public string Right { get; init; } = "";

    public bool IsGate => Right != "";

    /// <summary>The animation while something is being made in it; empty if nothing can be.</summary>
    public string Busy { get; init; } = "";

    /// <summary>Whether a <see cref="Dish"/> can be made in it.</summary>
    public bool MakesDishes => Busy != "";

    /// <summary>Dishes of other structures that can also be made in it.</summary>
    public string[] Cooks { get; init; } = [];

    /// <summary>Whether it warms players who are near, and makes the sound of a fire.</summary>
    public bool Burns { get; init; }

    public Com_Actions[] Actions { get; init; } = [];

    /// <summary>Whether guests can use it, too.</summary>
    public bool ForGuests { get; init; }

    /// <summary>The number of slots.</summary>
    public int Places { get; init; }

    /// <summary>Whether players can only take items out.</summary>
    public bool OnlyGives { get; init; }

    public int Seats { get; init; }

    /// <summary>The radius of the space that it takes up, in hundredths of a unit.</summary>
    public int Room { get; init; }

    /// <summary>Whether it is drawn flat on the ground.</summary>
    public bool IsFlat { get; init; }

    /// <summary>The growth speed of plants on it, relative to bare ground; 0 if it isn't soil.</summary>
    public double Soil { get; init; }

    /// <summary>The decoration around a plot.</summary>
    public PlotEdgePart[] Edge { get; init; } = [];

    /// <summary>Null if it doesn't shine.</summary>
    public Lamp? Light { get; init; }

    /// <summary>What it produces; null if it produces nothing.</summary>
    public Production? Yield { get; init; }

    /// <summary>The crafting levels that it provides.</summary>
    public TechTree? Tech { get; init; }

    /// <exception cref="KeyNotFoundException">There is no such kind.</exception>
    public static StructureKind Of(string name) => All[name];

    public static bool Exists(string name) => All.ContainsKey(name);
}
