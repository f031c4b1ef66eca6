namespace Servers;

/// <summary>Limits for players.</summary>
/// <param name="CraftingSeconds">How long it takes to craft an item.</param>
/// <param name="GearUpgrades">How often something to wear can be upgraded.</param>
/// <param name="Talents">How many talents a player can have in a dungeon.</param>
/// <param name="Friends">The maximum number of friends from each level on.</param>
/// <param name="FriendRequests">How many friend requests can wait for an answer.</param>
/// <param name="SecondsToNextRequest">How long a player who doesn't want to be asked again is left alone.</param>
/// <param name="BackpackSlots">How many items fit into a backpack.</param>
sealed record Limits(
    double CraftingSeconds, int GearUpgrades, int Talents, Dictionary<int, int> Friends, int BlockedPlayers, int FriendRequests,
    int SecondsToNextRequest, int BackpackSlots)
{
    public static Limits Instance { get; } = Json.Table<Limits>("limits");
}
