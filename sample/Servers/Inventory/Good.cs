using System.Text.Json.Serialization;
using Tovrin;

namespace Servers;

/// <summary>What all things of one kind have in common.</summary>
sealed record Good
{
    static readonly Dictionary<string, Good> all = Json.Table<Dictionary<string, Good>>("goods")
        .ToDictionary(row => row.Key, row => row.Value with { Name = row.Key });

    /// <summary>The client knows its kind by it, too.</summary>
    [JsonIgnore]
    public string Name { get; private init; } = "";

    /// <summary>The client's picture, where that has another name.</summary>
    public string Icon { get; init; } = "";

    /// <summary>So many lie in one place.</summary>
    public int Stack { get; init; } = 1;

    /// <summary>Where it is worn, if it is; such a thing wears out.</summary>
    public EquipSlot Slot { get; init; }

    /// <exception cref="KeyNotFoundException">There is no such kind.</exception>
    public static Good Of(string name) => all[name];

    public static bool Exists(string name) => all.ContainsKey(name);
}

/// <summary>Where players wear things.</summary>
public enum EquipSlot
{
    None, Weapon, Armor, Hat, Backpack,
}
