namespace Servers;

/// <summary>Something that players are asked to do.</summary>
sealed record Errand
{
    /// <summary>By number, in the order in which they are told.</summary>
    public static Dictionary<int, Errand> All { get; } = Json.Table<Dictionary<int, Errand>>("errands")
        .ToDictionary(row => row.Key, row => row.Value with { Number = row.Key });

    /// <summary>The client's table has its texts by it.</summary>
    public int Number { get; private init; }

    /// <summary>The one that must be done before; 0: none.</summary>
    public int After { get; init; }

    /// <summary>What to come by, and how much of it. It may be had already.</summary>
    public Dictionary<string, int> Steps { get; init; } = [];

    public Dictionary<string, int> Gifts { get; init; } = [];
}
