using Tovrin;

namespace Servers;

/// <summary>What can be done with all growths of one kind.</summary>
sealed record GrowthKind
{
    static readonly Dictionary<string, GrowthKind> all = Json.Table<Dictionary<string, GrowthKind>>("growths")
        .ToDictionary(row => row.Key, row => row.Value with { Name = row.Key });

    /// <summary>The client knows them by it, too.</summary>
    public string Name { get; private init; } = "";

    public Com_Actions Action { get; init; }

    /// <summary>Half its width, in hundredths: nobody walks through it. 0 is walked over.</summary>
    public int Room { get; init; }

    /// <param name="picture">The kind's name, and a number when there are several.</param>
    public static GrowthKind Of(string picture) => all[picture.TrimEnd("0123456789".ToCharArray()).TrimEnd('-')];
}
