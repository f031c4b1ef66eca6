using System.Globalization;
using Google.Protobuf;
using Tovrin;

namespace Game;

// Requests to the friend service.
public sealed partial class FriendsManager
{
    /// <summary>The login channel of the social network whose friends the game also lists.</summary>
    const int LinkedChannel = 4;

    /// <summary><see cref="GameEvents.LevelMsg_OnSearchFriend"/> reports the result.</summary>
    public void SendNameSelectFriend(string? name)
    {
        if (!string.IsNullOrEmpty(name))
            Send(new Client_QueryUIDByNameReq { Appid = appid, Name = ByteString.CopyFromUtf8(name) });
    }

    /// <summary>Requests a character's details.</summary>
    /// <param name="context">One of <see cref="SelectFriendMessage"/>. It determines the event that reports the result.</param>
    public void SendIDSelectFriend(string roleId, string context)
    {
        if (IsRole(roleId))
            Send(new Client_QueryRoleInfoByUIDReq { Appid = appid, Uid = roleId, Context = context });
    }

    /// <summary>Requests the details of everybody in the lists again.</summary>
    public void GetFriendListInfo()
    {
        foreach (var person in FriendsList.Concat(BlackList).Concat(RecentContactsList).Concat(RecentTeamList).Concat(GlobalFriendsList))
            SendIDSelectFriend(person.RoleID, SelectFriendMessage.UpdateFriendInfo);
    }

    /// <inheritdoc cref="SendApplication(string, FriendInfo?)"/>
    public void SendApplication(uint roleId) => SendApplication($"{roleId}");

    /// <summary>Sends a friend request.</summary>
    /// <param name="known">The receiver's record. By default, it is looked up in the lists.</param>
    public void SendApplication(string? roleId, FriendInfo? known = null)
    {
        if (string.IsNullOrEmpty(roleId))
            return;
        known ??= FindPersonInfo(roleId);
        var login = ServerManager.Instance.JsonLoginInfo;
        Send(new Client_SendApplicationReq
        {
            Appid = appid, Myuid = CurrentUserID, Queryuid = roleId,
            LoginChannel = (uint)(login?.ChannelId ?? 0), ClientVersion = login?.ClientInfo?.ClientVersion ?? "",
            VClientIP = GDeviceU3DInterface.GetLocalHostIp(), VRoleName = ChatManager.GetInstance().CurrentUserName,
            RoleGroupID = GuildManager.Instance.GetGuildId().ToString(CultureInfo.InvariantCulture),
            RoleGroupName = GuildManager.Instance.GetGuildName(),
            ReceiverRoleName = known?.Name ?? "", ReceiverRoleLevel = known?.Level ?? 0,
        });
    }

    public void SendAgreeApplication(FriendInfo? person)
    {
        if (person != null)
            Send(new Client_AgreeApplicationReq { Appid = appid, Myuid = CurrentUserID, Queryuid = person.RoleID, ApplicationID = (long)person.Time });
    }

    /// <param name="isTemporarilyBlocked">Whether this person can't apply again for a while.</param>
    public void SendDeleteApplication(FriendInfo? person, bool isTemporarilyBlocked = false)
    {
        if (person == null)
            return;
        Send(new Client_DeleteApplicationReq
        {
            Appid = appid, Myuid = CurrentUserID, Queryuid = person.RoleID, ApplicationID = (long)person.Time,
            IsTemporarilyBlocked = isTemporarilyBlocked,
        });
    }

    public void SendDeleteFriend(FriendInfo? person)
    {
        if (person != null)
            Send(new Client_DeleteFriendReq { Appid = appid, Myuid = CurrentUserID, Queryuid = person.RoleID });
    }

    public void SendAddBlock(string? roleId)
    {
        if (!string.IsNullOrEmpty(roleId))
            Send(new Client_AddBlockReq { Appid = appid, Myuid = CurrentUserID, Queryuid = roleId });
    }

    public void SendDeleteBlock(string? roleId)
    {
        if (!string.IsNullOrEmpty(roleId))
            Send(new Client_DeleteBlockReq { Appid = appid, Myuid = CurrentUserID, Queryuid = roleId });
    }

    /// <summary>Invites a friend to the player's room.</summary>
    public void SendInviteFriendReq(string roleId)
    {
        const int SecondsToRespond = 15;
        Send(new Client_InviteFriendReq { Appid = appid, Uid = CurrentUserID, Inviteuid = roleId });
        SetInvite(roleId, FriendInviteState.WAITING, SecondsToRespond);
    }

    /// <summary>Likes a player, and requests the number of their likes.</summary>
    public void SendThumbsUpReq(long roleId)
    {
        Send(new Client_ThumbsUpReq { Appid = appid, Uid = CurrentUserID, Hisuid = $"{roleId}" });
        Send(new Client_GetThumbsReq { Appid = appid, Uid = CurrentUserID, Hisuid = $"{roleId}" });
    }

    /// <summary>Requests the player's friends on the linked social network.</summary>
    public void SendGetFacebookFriendsList()
    {
        var login = ServerManager.Instance.JsonLoginInfo;
        Send(new Client_GetFriendChainReq
        {
            Appid = appid, Uid = CurrentUserID, Token = login?.Token ?? "", ChannelID = LinkedChannel,
            OS = (uint)(login?.Os ?? 0),
        });
    }
}
