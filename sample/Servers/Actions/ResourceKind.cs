using System.Text.Json.Serialization;
using Tovrin;

namespace Servers;

/// <summary>The rules for a kind of resource, such as a fir.</summary>
sealed record ResourceKind
{
    static readonly Dictionary<string, ResourceKind> all = Json.Table<Dictionary<string, ResourceKind>>("resources")
        .ToDictionary(row => row.Key, row => row.Value with { Name = row.Key });

    static readonly char[] numbers = [.. "-0123456789"];

    public static IEnumerable<Com_Actions> AllActions =>
        all.Values.Select(kind => kind.Action).Where(action => action != Com_Actions.Invalid).Distinct();

    /// <summary>Clients use the same name.</summary>
    [JsonIgnore]
    public string Name { get; private init; } = "";

    public Com_Actions Action { get; init; }

    /// <summary>The radius in hundredths of a unit. 0 if players can walk over it.</summary>
    public int Room { get; init; }

    /// <summary>How many strokes it takes.</summary>
    public int Strokes { get; init; } = 1;

    /// <summary>Items that the player gets, with their counts.</summary>
    public Dictionary<string, int> Gives { get; init; } = [];

    /// <summary>The sprite of the remains, such as a stump; empty if there are none.</summary>
    public string Leaves { get; init; } = "";

    /// <summary>The client's effect for a stroke; 0 if there is none.</summary>
    public int Chips { get; init; }

    /// <summary>How many seconds it takes to fall down; 0 if it doesn't fall.</summary>
    public double Falls { get; init; }

    /// <summary>Seconds until it has grown back.</summary>
    public double Returns { get; init; }

    /// <param name="sprite">The name of the kind, with a number if there are several sprites.</param>
    public static ResourceKind Of(string sprite) => all[NameOf(sprite)];

    public static bool Exists(string sprite) => all.ContainsKey(NameOf(sprite));

    static string NameOf(string sprite) => sprite.TrimEnd(numbers);
}
