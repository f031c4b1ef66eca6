namespace Game;

/// <summary>What the player's character owns besides the items in the bags.</summary>
[ForScripts]
public sealed class RoleExtraData
{
    public int Diamond { get; set; }
}

public sealed partial class GameData
{
    public RoleExtraData RoleExtraData { get; set; } = new();
}
