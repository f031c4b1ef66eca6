namespace Game;

/// <summary>Who the local player is.</summary>
public sealed partial class PlayerSelfData
{
    /// <summary>None before it exists.</summary>
    public PlayerSelf? PlayerSelf => GameApp.Instance.UnitManager.Self;

    /// <summary>As the server knows the player, whatever unit that is.</summary>
    public long SelfUserId { get; set; }
}
