namespace Servers;

/// <summary>What a player has, as it stands in the record of the role.</summary>
sealed record Pockets
{
    public List<Stack> Bag { get; init; } = [];

    public List<Stack> Worn { get; init; } = [];
}
