namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent bagwnd_OnBagWndClose = new(GameMessage.bagwnd_OnBagWndClose);
    public static readonly GameEvent LevelMsg_WeaponChanged = new(GameMessage.LevelMsg_WeaponChanged);
    public static readonly GameEvent GenerateMenuWnd_onSetCurrScience = new(GameMessage.GenerateMenuWnd_onSetCurrScience);
    public static readonly GameEvent<bool> LevelMsg_OnReloadPlayerExtraBag = new(GameMessage.LevelMsg_OnReloadPlayerExtraBag);
}
