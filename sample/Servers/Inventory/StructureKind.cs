using Tovrin;

namespace Servers;

/// <summary>What all structures of one kind have in common.</summary>
sealed record StructureKind
{
    static readonly Dictionary<string, StructureKind> all = Json.Table<Dictionary<string, StructureKind>>("structures");

    /// <summary>The client's figure, and what it plays while the structure just stands there.</summary>
    public string Figure { get; init; } = "things";

    public required string Picture { get; init; }

    /// <summary>Figures that it can be drawn as, with the numbers by which clients know them; most look in one way.</summary>
    public Dictionary<string, int> Looks { get; init; } = [];

    /// <summary>Fences and gates stand in lines. The figure has another one for those that are seen straight: "_thin".</summary>
    public bool Joins { get; init; }

    /// <summary>What a gate plays that hangs on the right post.</summary>
    public string Right { get; init; } = "";

    public bool IsGate => Right != "";

    /// <summary>What it plays while something cooks in it; nothing else cooks.</summary>
    public string Busy { get; init; } = "";

    /// <summary>Dishes that are made in it, though they have a place of their own.</summary>
    public string[] Cooks { get; init; } = [];

    /// <summary>It warms those around it, and is heard.</summary>
    public bool Burns { get; init; }

    /// <summary>What players can do with it.</summary>
    public Com_Actions[] Actions { get; init; } = [];

    /// <summary>So many things find room in it.</summary>
    public int Places { get; init; }

    /// <summary>It doesn't stay for ever: what is in it can be taken, and nothing be put in.</summary>
    public bool OnlyGives { get; init; }

    /// <summary>So many can sit on it.</summary>
    public int Seats { get; init; }

    /// <summary>Half its width, in hundredths.</summary>
    public int Room { get; init; }

    /// <summary>It is part of the ground, and throws no shadow.</summary>
    public bool IsFlat { get; init; }

    /// <summary>So many times as fast plants grow on it; 0: it is no plot of soil.</summary>
    public double Soil { get; init; }

    /// <summary>What lies and stands around a plot.</summary>
    public PlotEdgePart[] Edge { get; init; } = [];

    /// <summary>None: it is dark.</summary>
    public Lamp? Light { get; init; }

    /// <summary>What it brings forth by itself; most bring nothing.</summary>
    public Production? Yield { get; init; }

    /// <summary>What its tools are good for.</summary>
    public TechTree? Tech { get; init; }

    /// <exception cref="KeyNotFoundException">There is no such kind.</exception>
    public static StructureKind Of(string name) => all[name];

    public static bool Exists(string name) => all.ContainsKey(name);
}
