namespace Game;

/// <summary>Identifies the local player.</summary>
[ForScripts]
public sealed partial class PlayerSelfData
{
    /// <summary>For scripts: the local player's unit; null if there is none.</summary>
    public PlayerSelf? PlayerSelf
    {
        get => GameApp.Instance.UnitManager.Self;
        set => GameApp.Instance.UnitManager.Self = value;
    }

    /// <summary>The player's id on the server. It stays the same when the unit changes.</summary>
    public long SelfUserId { get; set; }
}
