using System.Globalization;
using Google.Protobuf;
using Tovrin;

namespace Game;

// What the player asks of the friend service.
public sealed partial class FriendsManager
{
    /// <summary>The platform whose friends are listed, as login channels are numbered.</summary>
    const int LinkedChannel = 4;

    /// <summary><see cref="GameEvents.LevelMsg_OnSearchFriend"/> brings who that is.</summary>
    public void SendNameSelectFriend(string name)
    {
        if (name.Length > 0)
            Send(new Client_QueryUIDByNameReq { Appid = ChatManager.appid, Name = ByteString.CopyFromUtf8(name) });
    }

    /// <summary>Asks the service about a role.</summary>
    /// <param name="context">What for, of <see cref="SelectFriendMessage"/>: which event brings the answer.</param>
    public void SendIDSelectFriend(string roleId, string context)
    {
        if (IsRole(roleId))
            Send(new Client_QueryRoleInfoByUIDReq { Appid = ChatManager.appid, Uid = roleId, Context = context });
    }

    /// <summary>Asks about everybody again whom the player knows.</summary>
    public void GetFriendListInfo()
    {
        foreach (var person in FriendsList.Concat(BlackList).Concat(RecentContactsList).Concat(RecentTeamList).Concat(GlobalFriendsList))
            SendIDSelectFriend(person.RoleID, SelectFriendMessage.UpdateFriendInfo);
    }

    /// <inheritdoc cref="SendApplication(string, FriendInfo?)"/>
    public void SendApplication(uint roleId) => SendApplication($"{roleId}");

    /// <summary>Asks somebody to be a friend.</summary>
    /// <param name="known">What is known of him; by default what the lists have.</param>
    public void SendApplication(string roleId, FriendInfo? known = null)
    {
        if (roleId.Length == 0)
            return;
        known ??= FindPersonInfo(roleId);
        var login = ServerManager.Instance.JsonLoginInfo;
        Send(new Client_SendApplicationReq
        {
            Appid = ChatManager.appid, Myuid = CurrentUserID, Queryuid = roleId,
            LoginChannel = (uint)(login?.ChannelId ?? 0), ClientVersion = login?.ClientInfo?.ClientVersion ?? "",
            VClientIP = ChatManager.Address, VRoleName = ChatManager.GetInstance().CurrentUserName,
            RoleGroupID = GuildManager.Instance.GetGuildId().ToString(CultureInfo.InvariantCulture),
            RoleGroupName = GuildManager.Instance.GetGuildName(),
            ReceiverRoleName = known?.Name ?? "", ReceiverRoleLevel = known?.Level ?? 0,
        });
    }

    public void SendAgreeApplication(FriendInfo person) => Send(new Client_AgreeApplicationReq
    {
        Appid = ChatManager.appid, Myuid = CurrentUserID, Queryuid = person.RoleID, ApplicationID = (long)person.Time,
    });

    /// <param name="isTemporarilyBlocked">He can't ask again for a while.</param>
    public void SendDeleteApplication(FriendInfo person, bool isTemporarilyBlocked = false) => Send(new Client_DeleteApplicationReq
    {
        Appid = ChatManager.appid, Myuid = CurrentUserID, Queryuid = person.RoleID, ApplicationID = (long)person.Time,
        IsTemporarilyBlocked = isTemporarilyBlocked,
    });

    public void SendDeleteFriend(FriendInfo person) =>
        Send(new Client_DeleteFriendReq { Appid = ChatManager.appid, Myuid = CurrentUserID, Queryuid = person.RoleID });

    public void SendAddBlock(string roleId) =>
        Send(new Client_AddBlockReq { Appid = ChatManager.appid, Myuid = CurrentUserID, Queryuid = roleId });

    public void SendDeleteBlock(string roleId) =>
        Send(new Client_DeleteBlockReq { Appid = ChatManager.appid, Myuid = CurrentUserID, Queryuid = roleId });

    /// <summary>Asks a friend to come to where the player is.</summary>
    public void SendInviteFriendReq(string roleId)
    {
        const int TimeToAnswer = 15;
        Send(new Client_InviteFriendReq { Appid = ChatManager.appid, Uid = CurrentUserID, Inviteuid = roleId });
        SetInvite(roleId, FriendInviteState.WAITING, TimeToAnswer);
    }

    /// <summary>Likes somebody, and asks how many do.</summary>
    public void SendThumbsUpReq(long roleId)
    {
        Send(new Client_ThumbsUpReq { Appid = ChatManager.appid, Uid = CurrentUserID, Hisuid = $"{roleId}" });
        Send(new Client_GetThumbsReq { Appid = ChatManager.appid, Uid = CurrentUserID, Hisuid = $"{roleId}" });
    }

    /// <summary>Asks who else plays with an account of the same platform.</summary>
    public void SendGetFacebookFriendsList()
    {
        var login = ServerManager.Instance.JsonLoginInfo;
        Send(new Client_GetFriendChainReq
        {
            Appid = ChatManager.appid, Uid = CurrentUserID, Token = login?.Token ?? "", ChannelID = LinkedChannel,
            OS = (uint)(login?.Os ?? 0),
        });
    }
}
