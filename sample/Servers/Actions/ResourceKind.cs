using System.Text.Json.Serialization;
using Tovrin;

namespace Servers;

/// <summary>What can be done with all growths of one kind.</summary>
sealed record ResourceKind
{
    static readonly Dictionary<string, ResourceKind> all = Json.Table<Dictionary<string, ResourceKind>>("resources")
        .ToDictionary(row => row.Key, row => row.Value with { Name = row.Key });

    /// <summary>All that players do with any of them.</summary>
    public static IEnumerable<Com_Actions> AllActions =>
        all.Values.Select(kind => kind.Action).Where(action => action != Com_Actions.Invalid).Distinct();

    /// <summary>The client knows them by it, too.</summary>
    [JsonIgnore]
    public string Name { get; private init; } = "";

    public Com_Actions Action { get; init; }

    /// <summary>Half its width, in hundredths: nobody walks through it. 0 is walked over.</summary>
    public int Room { get; init; }

    /// <summary>After so many it is done.</summary>
    public int Strokes { get; init; } = 1;

    /// <summary>Goods that come into the player's bag, and how many.</summary>
    public Dictionary<string, int> Gives { get; init; } = [];

    /// <summary>Goods that lie around then.</summary>
    public Dictionary<string, int> Drops { get; init; } = [];

    /// <summary>The picture of what is left of it; empty when nothing is.</summary>
    public string Leaves { get; init; } = "";

    /// <summary>The client's effect of a stroke; 0: none.</summary>
    public int Chips { get; init; }

    /// <summary>Seconds until it lies on the ground, when it falls.</summary>
    public double Falls { get; init; }

    /// <summary>Seconds until it is as it was.</summary>
    public double Returns { get; init; }

    /// <param name="sprite">The kind's name, and a number when there are several.</param>
    public static ResourceKind Of(string sprite) => all[NameOf(sprite)];

    public static bool Exists(string sprite) => all.ContainsKey(NameOf(sprite));

    static string NameOf(string sprite) => sprite.TrimEnd("0123456789".ToCharArray()).TrimEnd('-');
}
