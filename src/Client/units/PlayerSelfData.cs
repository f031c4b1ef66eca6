namespace Game;

/// <summary>Who the local player is.</summary>
[ForScripts]
public sealed partial class PlayerSelfData
{
    /// <summary>For scripts: the unit of the local player, if it is there.</summary>
    public PlayerSelf? PlayerSelf
    {
        get => GameApp.Instance.UnitManager.Self;
        set => GameApp.Instance.UnitManager.Self = value;
    }

    /// <summary>As the server knows the player, whatever unit that is.</summary>
    public long SelfUserId { get; set; }
}
