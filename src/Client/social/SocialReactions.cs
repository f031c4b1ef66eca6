/*
 * Routes the server's messages about homes, chat, friends, guilds and mail to the single instances
 * of the managers that keep the state. Home and chat messages arrive through GTovrinProtocolImpl,
 * the others through GGame_ClientProtocolImpl. Each override makes its call directly, so the
 * manager has finished its part, or thrown, before the override returns. Nearly all of them only
 * forward; the exceptions are the team message, which is examined here, and the answer to a role
 * query, which goes to two managers.
 */
using Tovrin;

namespace Game;

public sealed partial class GTovrinProtocolImpl
{
    /// <summary>
    /// The manager keeps a clone in place of the previous list. HomePopular is read from that list,
    /// so it changes with this message too.
    /// </summary>
    protected override void ON_Server_Get_Visitor_List(Server_Get_Visitor_List message) =>
        HomeVisitorManager.Instance.ON_Server_Get_Visitor_List(message);

    /// <summary>
    /// Until this arrives, the manager reports Like and Interactive as true. The message is cloned
    /// as the new host, while its unit ids are appended, so a second message without Init in
    /// between adds to the first one's ids.
    /// </summary>
    protected override void ON_Server_Alter_List(Server_Alter_List message) =>
        HomeVisitorManager.Instance.ON_Server_Alter_List(message);

    /// <summary>
    /// Ignored unless the player's own unit exists and is alive. The number of gifts left drops by
    /// one whoever received the gift, but not below 0, whereas Interactive turns false only if the
    /// message names the player. With 3 gifts left, another visitor's gift leaves 2 and Interactive
    /// as it was.
    /// </summary>
    protected override void ON_Server_Get_Elf_Reward_Rsp(Server_Get_Elf_Reward_Rsp message) =>
        HomeVisitorManager.Instance.ON_Server_Get_Elf_Reward_Rsp(message);

    /// <summary>
    /// Only the name is taken from the message. It stays until Init resets it to an empty text.
    /// </summary>
    protected override void ON_Server_Home_Info(Server_Home_Info message) =>
        HomeVisitorManager.Instance.ON_Server_Home_Info(message);

    protected override void ON_Server_Chat_Service_Info(Server_Chat_Service_Info message) =>
        ChatManager.GetInstance().ON_Server_Chat_Service_Info(message);

    protected override void ON_Server_Chat_Token_Rsp(Server_Chat_Token_Rsp message) =>
        ChatManager.GetInstance().ON_Server_Chat_Token_Rsp(message);

    protected override void ON_Server_World_Channel(Server_World_Channel message) =>
        ChatManager.GetInstance().ON_Server_World_Channel(message);

    protected override void ON_Server_Channel_Info(Server_Channel_Info message) =>
        ChatManager.GetInstance().ON_Server_Channel_Info(message);

    protected override void ON_Server_Sync_Instance_Team(Server_Sync_Instance_Team message)
    {
        // Matches a missing team as well as one without members, because the pattern fails on
        // null. Such a message closes the team's chat channel, while a team with one or more
        // members changes nothing here.
        if (message.Team is not { RoleIdList.Count: > 0 })
            ChatManager.GetInstance().Leave(ChatChannelType.Team);
    }

    protected override void ON_Server_Clear_User_Chat_Ntf(Server_Clear_User_Chat_Ntf message) =>
        ChatManager.GetInstance().OnServerClearUserChatNtf(message);
}

public sealed partial class GGame_ClientProtocolImpl
{
    protected override void ON_Server_LoginFriendRsp(Server_LoginFriendRsp message) =>
        FriendsManager.GetInstance().ON_Server_LoginFriendRsp(message);

    protected override void ON_Server_GetFriendListRsp(Server_GetFriendListRsp message) =>
        FriendsManager.GetInstance().ON_Server_GetFriendListRsp(message);

    protected override void ON_Server_GetGlobalFriendListRsp(Server_GetGlobalFriendListRsp message) =>
        FriendsManager.GetInstance().ON_Server_GetGlobalFriendListRsp(message);

    protected override void ON_Server_GetFriendChainRsp(Server_GetFriendChainRsp message) =>
        FriendsManager.GetInstance().ON_Server_GetFriendChainRsp(message);

    protected override void ON_Server_RoleInfoNotify(Server_RoleInfoNotify message) =>
        FriendsManager.GetInstance().ON_Server_RoleInfoNotify(message);

    protected override void ON_Server_GetApplicationListRsp(Server_GetApplicationListRsp message) =>
        FriendsManager.GetInstance().ON_Server_GetApplicationListRsp(message);

    protected override void ON_Server_GetBlockedListRsp(Server_GetBlockedListRsp message) =>
        FriendsManager.GetInstance().ON_Server_GetBlockedListRsp(message);

    /// <summary>
    /// The message doesn't get checked for who asked, so both managers receive each answer and have
    /// to cope with roles they didn't request.
    /// </summary>
    protected override void ON_Server_QueryRoleInfoByUIDRsp(Server_QueryRoleInfoByUIDRsp message)
    {
        FriendsManager.GetInstance().ON_Server_QueryRoleInfoByUIDRsp(message);
        // Runs after the friends' manager has handled the same message object, so an exception
        // there would keep the answer from the guild's manager.
        GuildManager.Instance.OnServerQueryRoleInfoByUidrsp(message);
    }

    protected override void ON_Server_QueryUIDByNameRsp(Server_QueryUIDByNameRsp message) =>
        FriendsManager.GetInstance().ON_Server_QueryUIDByNameRsp(message);

    protected override void ON_Server_SendApplicationRsp(Server_SendApplicationRsp message) =>
        FriendsManager.GetInstance().ON_Server_SendApplicationRsp(message);

    protected override void ON_Server_ApplicationNotify(Server_ApplicationNotify message) =>
        FriendsManager.GetInstance().ON_Server_ApplicationNotify(message);

    protected override void ON_Server_AgreeApplicationRsp(Server_AgreeApplicationRsp message) =>
        FriendsManager.GetInstance().ON_Server_AgreeApplicationRsp(message);

    protected override void ON_Server_DeleteApplicationRsp(Server_DeleteApplicationRsp message) =>
        FriendsManager.GetInstance().ON_Server_DeleteApplicationRsp(message);

    protected override void ON_Server_DeleteFriendRsp(Server_DeleteFriendRsp message) =>
        FriendsManager.GetInstance().ON_Server_DeleteFriendRsp(message);

    protected override void ON_Server_AddBlockRsp(Server_AddBlockRsp message) =>
        FriendsManager.GetInstance().ON_Server_AddBlockRsp(message);

    protected override void ON_Server_DeleteBlockRsp(Server_DeleteBlockRsp message) =>
        FriendsManager.GetInstance().ON_Server_DeleteBlockRsp(message);

    protected override void ON_Server_FriendNotify(Server_FriendNotify message) =>
        FriendsManager.GetInstance().ON_Server_FriendNotify(message);

    protected override void ON_Server_GetListInfoRsp(Server_GetListInfoRsp message) =>
        FriendsManager.GetInstance().ON_Server_GetListInfoRsp(message);

    protected override void ON_Server_ListSizeChangeNotify(Server_ListSizeChangeNotify message) =>
        FriendsManager.GetInstance().ON_Server_ListSizeChangeNotify(message);

    protected override void ON_Server_InviteFriendRsp(Server_InviteFriendRsp message) =>
        FriendsManager.GetInstance().ON_Server_InviteFriendRsp(message);

    protected override void ON_Server_InviteAckNotify(Server_InviteAckNotify message) =>
        FriendsManager.GetInstance().ON_Server_InviteAckNotify(message);

    protected override void ON_Server_Guild_Rsp(Server_Guild_Rsp message) => GuildManager.Instance.ON_Server_Guild_Rsp(message);

    protected override void ON_Server_Guild_Update_Rsp(Server_Guild_Update_Rsp message) =>
        GuildManager.Instance.Guild_Update_Rsp(message);

    protected override void ON_Server_Guild_Upgrade_Notify(Server_Guild_Upgrade_Notify message) =>
        GuildManager.Instance.Guild_Upgrade_Notify(message);

    protected override void ON_Server_Guild_Upgrade_Cost(Server_Guild_Upgrade_Cost message) =>
        GuildManager.Instance.ON_Server_Guild_Upgrade_Cost(message);

    protected override void ON_Server_Search_Guild_Rsp(Server_Search_Guild_Rsp message) =>
        GuildManager.Instance.ON_Server_Search_Guild_Rsp(message);

    /// <summary>
    /// Social and text bans go to the guild's manager, not to the chat's or the friends' one, so
    /// look there for their effect.
    /// </summary>
    protected override void ON_Server_Ban_Social(Server_Ban_Social message) => GuildManager.Instance.ON_Server_Ban_Social(message);

    protected override void ON_Server_Ban_Text(Server_Ban_Text message) => GuildManager.Instance.ON_Server_Ban_Text(message);

    /// <summary>
    /// Goes to the friends' manager although it is about guilds, because the names are set on
    /// friends.
    /// </summary>
    protected override void ON_Server_Get_Guildname_Rsp(Server_Get_Guildname_Rsp message) =>
        FriendsManager.GetInstance().SetFriendsGuildName(message);

    protected override void ON_Server_Rece_Mail_Rsp(Server_Rece_Mail_Rsp message) =>
        MailManager.Instance.RefreshMail(message);
}
