namespace Servers;

/// <summary>What designers say about trade in the cellar. One pays with nuggets of gold there.</summary>
/// <param name="Wares">What is for sale in rooms, and for how much.</param>
/// <param name="Wishes">What traders there want, and how many for a nugget.</param>
/// <param name="Offers">The camp has a few of them.</param>
/// <param name="Mending">Of all that somebody has.</param>
sealed record ShopRules(Dictionary<string, int> Wares, Dictionary<string, int> Wishes, Offer[] Offers, int Mending)
{
    public static ShopRules Instance { get; } = Json.Table<ShopRules>("shop");
}

/// <summary>Somebody gives so many of a good for what he needs.</summary>
/// <param name="Rarity">For clients, from 0.</param>
sealed record Offer(string Good, Dictionary<string, int> Needs, int Count = 1, int Rarity = 0);
