namespace Servers;

/// <summary>The designers' settings for trading in the dungeon. The currency is gold nuggets.</summary>
/// <param name="Wares">The prices of the items for sale.</param>
/// <param name="Wishes">What traders buy, and how many make one nugget.</param>
/// <param name="Offers">Each camp has a few of them.</param>
/// <param name="Mending">The price for repairing everything that a player has.</param>
sealed record ShopRules(Dictionary<string, int> Wares, Dictionary<string, int> Wishes, Offer[] Offers, int Mending)
{
    public static ShopRules Instance { get; } = Json.Table<ShopRules>("shop");
}

/// <summary>Barter: items in exchange for others.</summary>
/// <param name="Rarity">As clients show it, from 0.</param>
sealed record Offer(string Good, Dictionary<string, int> Needs, int Count = 1, int Rarity = 0);
