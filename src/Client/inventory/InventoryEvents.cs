namespace Game;

public static partial class GameEvents
{
    /// <summary>Closes the window with the bags.</summary>
    public static readonly GameEvent bagwnd_OnBagWndClose = new(GameMessage.bagwnd_OnBagWndClose);
    /// <summary>The player holds another weapon.</summary>
    public static readonly GameEvent LevelMsg_WeaponChanged = new(GameMessage.LevelMsg_WeaponChanged);
    /// <summary>Other recipes are available, because the player has come near a machine or left it.</summary>
    public static readonly GameEvent GenerateMenuWnd_onSetCurrScience = new(GameMessage.GenerateMenuWnd_onSetCurrScience);
    /// <summary>True when the player puts on a backpack, and false when the player takes it off.</summary>
    public static readonly GameEvent<bool> LevelMsg_OnReloadPlayerExtraBag = new(GameMessage.LevelMsg_OnReloadPlayerExtraBag);
}
