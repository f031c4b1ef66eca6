using Tovrin;

namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent<GameLanguage> Game_Language_Changed = new(GameMessage.Game_Language_Changed);
    /// <summary>Carries the new graphics quality.</summary>
    public static readonly GameEvent<int> OnAppSetQuality = new(GameMessage.OnAppSetQuality);
    /// <summary>Shows a text in the speech bubble of a unit.</summary>
    public static readonly GameEvent<Server_Chat_Ntf> MainWnd_AddTalkByString = new(GameMessage.MainWnd_AddTalkByString);
    /// <summary>Shows a short text for a moment.</summary>
    public static readonly GameEvent<string> GameMsg_ShowToast = new(GameMessage.GameMsg_ShowToast);
    /// <summary>Carries the number of hints in <see cref="FunctionStateTipManager"/>.</summary>
    public static readonly GameEvent<int> LevelMsg_FunctionStateTipNum = new(GameMessage.LevelMsg_FunctionStateTipNum);
    /// <summary>A hint was added, or the number that is shown with a hint has changed.</summary>
    public static readonly GameEvent LevelMsg_FunctionStateTipReddotMsg = new(GameMessage.LevelMsg_FunctionStateTipReddotMsg);
}
