/*
 * Declares chat events as static fields, each tying one GameMessage id to the type of value that
 * its listeners receive. The fields are readonly and created once with the class, so senders and
 * listeners share the same objects.
 */
using Tovrin;

namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent<bool> LevelMsg_NewChatMessage = new(GameMessage.LevelMsg_NewChatMessage);
    public static readonly GameEvent<int> LevelMsg_ShowChatMessageNum = new(GameMessage.LevelMsg_ShowChatMessageNum);
    public static readonly GameEvent<ChatMsg> LevelMsg_NewTeamChatMessage = new(GameMessage.LevelMsg_NewTeamChatMessage);
    public static readonly GameEvent<BaseChatMsg> LevelMsg_RemoveChatTarget = new(GameMessage.LevelMsg_RemoveChatTarget);
    /// <summary>
    /// Carries no value, so listeners have to read the list themselves.
    /// </summary>
    public static readonly GameEvent LevelMsg_RefreshMessageList = new(GameMessage.LevelMsg_RefreshMessageList);
    public static readonly GameEvent<bool> LevelMsg_OnChatTalkTime = new(GameMessage.LevelMsg_OnChatTalkTime);

    /// <summary>Somebody in view says something.</summary>
    public static readonly GameEvent<Server_Chat_Ntf> LevelMsg_OnTopMessage = new(GameMessage.LevelMsg_OnTopMessage);
}
