using System.Globalization;
using Engine;
using Tovrin;

namespace Game;

// Messages from the friend service.
public sealed partial class FriendsManager
{
    // Values of Client_BlackList_Req.Operator.
    const uint ToBlock = 0;
    const uint ToUnblock = 1;

    /// <summary>The id of the feature that shows a hint after a new friend or friend request.</summary>
    const int FriendsTip = 516;

    /// <summary>Changes of the block list that the game server hasn't received, by character.</summary>
    readonly Dictionary<string, uint> unsentBlocks = [];

    /// <summary>The texts that explain why a request was rejected.</summary>
    static readonly Dictionary<ClientRspStatus, int> rejectionTexts = new()
    {
        [ClientRspStatus.FriendsFullSelf] = 84214,
        [ClientRspStatus.ApplicationFull] = 84218,
        [ClientRspStatus.FriendsFullHim] = 84218,
        [ClientRspStatus.IsSelf] = 84219,
        [ClientRspStatus.AlreadyFriend] = 84220,
        [ClientRspStatus.IsBlockedSelf] = 84221,
        [ClientRspStatus.IsBlockedHim] = 84222,
        [ClientRspStatus.LowLevel] = 84223,
        [ClientRspStatus.AlreadyApply] = 84224,
        [ClientRspStatus.IsTempBlocked] = 84225,
    };

    internal void ON_Server_LoginFriendRsp(Server_LoginFriendRsp response)
    {
        if (response.Res != ClientRspStatus.Success)
        {
            Log.Warning($"好友服登陆失败:{response.Res}"); // "The login to the friend service failed"
            return;
        }
        Send(new Client_GetFriendListReq { Appid = appid, Uid = CurrentUserID });
        Send(new Client_GetApplicationListReq { Appid = appid, Uid = CurrentUserID });
        Send(new Client_GetBlockedListReq { Appid = appid, Uid = CurrentUserID });
        Send(new Client_GetListInfoReq { Appid = appid, Myuid = CurrentUserID });
        Send(new Client_GetGlobalFriendListReq { Appid = appid, Uid = CurrentUserID });
        LoadRecentFriendInfo();
        AddNpcFriend();
    }

    internal void ON_Server_GetFriendListRsp(Server_GetFriendListRsp response)
    {
        var names = new Client_Get_Guildname_Req();
        foreach (string role in response.FriendList)
        {
            AddFriend(new FriendInfo { RoleID = role }, FriendsList);
            if (long.TryParse(role, CultureInfo.InvariantCulture, out long id))
                names.RoleidList.Add(id);
        }
        Send(names);
    }

    internal void ON_Server_GetGlobalFriendListRsp(Server_GetGlobalFriendListRsp response)
    {
        foreach (string role in response.FriendList)
            AddFriend(new FriendInfo { RoleID = role }, GlobalFriendsList);
        GameEvents.GetCurrentFriendsNum.Raise(FriendsNum);
    }

    internal void ON_Server_GetFriendChainRsp(Server_GetFriendChainRsp response)
    {
        if (response.Res != ClientRspStatus.Success)
            return;
        FaceBookList.Clear();
        foreach (var person in response.Friendlist)
        {
            Add(FaceBookList, new FaceBookFriendInfo
            {
                RoleID = person.RoleID, PictureUrl = person.PictureURL, FriendType = FriendTypeEnum.FACEBOOK,
            });
        }
        GameEvents.LevelMsg_OnRefreshFriendsList.Raise(null);
    }

    internal void SetFriendsGuildName(Server_Get_Guildname_Rsp response)
    {
        foreach (var guild in response.Guildlist.Where(guild => guild.Has))
            Find(FriendsList, $"{guild.Roleid}")?.GuildName = guild.Guildname;
    }

    internal void ON_Server_GetApplicationListRsp(Server_GetApplicationListRsp response)
    {
        if (response.Res != ClientRspStatus.Success)
            return;
        foreach (var (role, time) in response.AppliedUIDList.Zip(response.ApplicationIDList))
        {
            var person = new FriendInfo { RoleID = role, Time = (ulong)time };
            if (IsValidTime(time))
                Add(ApplyFriendsList, person);
            else
                SendDeleteApplication(person, isTemporarilyBlocked: true);
        }
    }

    internal void ON_Server_GetBlockedListRsp(Server_GetBlockedListRsp response)
    {
        for (int i = 0; i < response.BlockList.Count; i++)
        {
            ulong time = i < response.BlockTimestamp.Count ? (ulong)response.BlockTimestamp[i] : 0;
            Add(BlackList, new FriendInfo { RoleID = response.BlockList[i], Time = time });
            SendBlock(ToBlock, response.BlockList[i]);
        }
    }

    internal void ON_Server_QueryRoleInfoByUIDRsp(Server_QueryRoleInfoByUIDRsp response)
    {
        bool isKnown = response.Res == ClientRspStatus.Success;
        switch (response.Context)
        {
            case SelectFriendMessage.UpdateFriendInfo when isKnown:
                foreach (var person in RecordsOf(response.Uid))
                {
                    SetDetails(person);
                    ChatManager.GetInstance().GetFriendsChannel(person.RoleID)?.FromUserName = person.Name;
                }
                Refresh();
                break;
            case SelectFriendMessage.SearchFriend:
                GameEvents.LevelMsg_OnSearchFriend.Raise(isKnown ? SetDetails(new FriendInfo { RoleID = response.Uid }) : null);
                break;
            case SelectFriendMessage.SearchPersonInfo:
                var requested = new FriendInfo { RoleID = response.Uid };
                GameEvents.LevelMsg_OnSearchPersonInfo.Raise(isKnown ? SetDetails(requested) : requested);
                break;
            case SelectFriendMessage.SearchDungeonPerson:
                GameEvents.LevelMsg_OnDungeonChatPerson.Raise(isKnown ? SetDetails(new FriendInfo { RoleID = response.Uid }) : null);
                break;
        }

        FriendInfo SetDetails(FriendInfo person)
        {
            person.SetInfoData(FriendInfoData.Parse(response.RoleInfo));
            (person.Status, person.StatusTime) = (response.Status, response.StatusTime);
            return person;
        }
    }

    internal void ON_Server_RoleInfoNotify(Server_RoleInfoNotify notification)
    {
        if (FriendInfoData.Parse(notification.Roleinfo) is not { } data)
            return;
        foreach (var person in RecordsOf($"{data.role_id}"))
            person.SetInfoData(data);
        GameEvents.LevelMsg_OnRefreshFriendsList.Raise(null);
    }

    internal void ON_Server_QueryUIDByNameRsp(Server_QueryUIDByNameRsp response)
    {
        var data = response.Res == ClientRspStatus.Success ? FriendInfoData.Parse(response.RoleInfo) : null;
        var found = data == null ? null : new FriendInfo { RoleID = $"{data.role_id}" };
        found?.SetInfoData(data);
        GameEvents.LevelMsg_OnSearchFriend.Raise(found);
    }

    internal void ON_Server_SendApplicationRsp(Server_SendApplicationRsp response)
    {
        ShowRejection(response.Res);
        GameEvents.LevelMsg_OnSendApplicationRsp.Raise(response);
    }

    internal void ON_Server_ApplicationNotify(Server_ApplicationNotify notification)
    {
        var person = new FriendInfo { RoleID = notification.HisUid, Time = (ulong)notification.ApplicationID };
        person.SetSimpleInfo(FriendInfoData.Parse(notification.Roleinfo));
        Add(ApplyFriendsList, person);
        GameEvents.LevelMsg_OnApplicationNotify.Raise(true);
        FunctionStateTipManager.Instance.AddFunctionTip(FriendsTip, value: 0);
    }

    internal void ON_Server_AgreeApplicationRsp(Server_AgreeApplicationRsp response)
    {
        ShowRejection(response.Res);
        if (response.Res == ClientRspStatus.Success)
        {
            var friend = GetApplicationListItem(response.Queryuid) ?? new FriendInfo { RoleID = response.Queryuid };
            AddNewFriend(friend);
            ApplyFriendsList.Remove(friend);
            Refresh(friend);
        }
        Send(new Client_DeleteApplicationReq
        {
            Appid = appid, Myuid = CurrentUserID, Queryuid = response.Queryuid, ApplicationID = response.ApplicationID,
        });
    }

    internal void ON_Server_DeleteApplicationRsp(Server_DeleteApplicationRsp response)
    {
        if (response.Res == ClientRspStatus.Success)
        {
            Remove(ApplyFriendsList, response.Queryuid);
            GameEvents.LevelMsg_OnDeleteApplication.Raise(response.Queryuid);
        }
        if (ApplyFriendsList.Count == 0)
            GameEvents.LevelMsg_OnApplicationNotify.Raise(false);
    }

    internal void ON_Server_DeleteFriendRsp(Server_DeleteFriendRsp response)
    {
        if (response.Res == ClientRspStatus.Success)
            RemoveFriend(response.Queryuid);
    }

    internal void ON_Server_AddBlockRsp(Server_AddBlockRsp response)
    {
        if (response.Res is not (ClientRspStatus.Success or ClientRspStatus.NotFriend))
            return;
        if (response.Res == ClientRspStatus.Success)
            RemoveFriend(response.Queryuid);
        Add(BlackList, new FriendInfo { RoleID = response.Queryuid, Time = (ulong)response.Timestamp });
        SendBlock(ToBlock, response.Queryuid);
    }

    internal void ON_Server_DeleteBlockRsp(Server_DeleteBlockRsp response)
    {
        if (response.Res != ClientRspStatus.Success)
            return;
        Remove(BlackList, response.Queryuid);
        SendBlock(ToUnblock, response.Queryuid);
    }

    internal void ON_Server_GetListInfoRsp(Server_GetListInfoRsp response)
    {
        if (response.Res == ClientRspStatus.Success)
            SetListsInfo(response.FriendListSize, response.BlockListSize, response.ApplicationListSize);
    }

    internal void ON_Server_ListSizeChangeNotify(Server_ListSizeChangeNotify notification)
    {
        SetListsInfo(notification.FriendListSize, notification.BlockListSize, notification.ApplicationListSize);
        GameEvents.LevelMsg_OnRefreshFriendsList.Raise(null);
    }

    internal void ON_Server_InviteFriendRsp(Server_InviteFriendRsp response)
    {
        if (response.Res == ClientRspStatus.IsTempBlocked)
            SetInvite(response.Inviteuid, FriendInviteState.BLOCKED, response.Time);
    }

    internal void ON_Server_InviteAckNotify(Server_InviteAckNotify notification)
    {
        const int SecondsAfterDeclining = 10;
        if (notification.Accept)
            SetInvite(notification.Inviteuid, FriendInviteState.ENTERING, FindFriend(notification.Inviteuid)?.InviteTime ?? 0);
        else if (notification.Timestamp != 0)
            SetInvite(notification.Inviteuid, FriendInviteState.BLOCKED, notification.Timestamp);
        else
            SetInvite(notification.Inviteuid, FriendInviteState.INFUSED, SecondsAfterDeclining);
    }

    /// <summary>A friend's status has changed, or a friendship has started or ended.</summary>
    internal void ON_Server_FriendNotify(Server_FriendNotify notification)
    {
        switch (notification.Type)
        {
            case NotifyType.FriendAdd:
                const int NewFriendText = 10300039;
                var added = new FriendInfo { RoleID = notification.ActionUID };
                added.SetInfoData(FriendInfoData.Parse(notification.RoleInfo));
                AddNewFriend(added);
                if (GetApplicationListItem(notification.ActionUID) is { } application)
                    SendDeleteApplication(application); // Both players had sent a friend request.
                GameEvents.GameMsg_ShowToast.Raise(LanguageManager.Instance.GetTextNotParseValue(NewFriendText, added.Name));
                FunctionStateTipManager.Instance.AddFunctionTip(FriendsTip, value: 0);
                break;
            case NotifyType.FriendDel:
                RemoveFriend(notification.ActionUID);
                break;
            default:
                if (FindFriend(notification.ActionUID) is { } friend)
                    UpdateStatus(friend, notification);
                break;
        }
    }

    /// <summary>Game servers may have a chat of their own, so they need the block list.</summary>
    void SendBlock(uint operation, string roleId)
    {
        unsentBlocks.Remove(roleId);
        if (!GNetUtil.SendNetMessage(new Client_BlackList_Req { Operator = operation, BlackUid = roleId }, GGameTcpConnect.Name))
            unsentBlocks[roleId] = operation;
    }

    void UpdateStatus(FriendInfo friend, Server_FriendNotify notification)
    {
        const int OnlineText = 84215;
        const int OfflineText = 84216;
        const NotifyType Offline = FriendPlace.Offline;
        var previous = friend.Status;
        var data = FriendInfoData.Parse(notification.RoleInfo);
        foreach (var person in RecordsOf(friend.RoleID))
        {
            (person.Status, person.StatusTime) = (notification.Type, notification.ActionTimestamp);
            person.SetInfoData(data);
        }
        if (previous == Offline && notification.Type > Offline || notification.Type == Offline && previous > Offline)
            ChatManager.GetInstance().ShowInMiniChat(LanguageManager.Instance.GetTextNotParseValue(previous == Offline ? OnlineText : OfflineText, friend.Name));
        Refresh();
    }

    void SetListsInfo(int friends, int blocked, int applications) =>
        (MaxFriendsNum, MaxBlackListNum, MaxApplyFriendsListNum) = (friends, blocked, applications);

    void SetInvite(string roleId, FriendInviteState state, long seconds)
    {
        FindFriend(roleId)?.SetInvite(state, seconds);
        GameEvents.LevelMsg_OnRefreshFriendsList.Raise(null);
    }

    static void ShowRejection(ClientRspStatus status)
    {
        if (rejectionTexts.TryGetValue(status, out int text))
            GameEvents.GameMsg_ShowToast.Raise(LanguageManager.Instance.GetText(text));
    }

    void AddNewFriend(FriendInfo person)
    {
        person.Time = 0;
        AddFriend(person, person.AreaId == AreaId ? FriendsList : GlobalFriendsList);
        GameEvents.AddFriends.Raise(FriendsNum);
    }

    /// <summary>
    /// Adds a friend, and opens a chat with them unless the list of recent contacts is full: the chat would displace another player
    /// from that list.
    /// </summary>
    void AddFriend(FriendInfo friend, List<FriendInfo> list)
    {
        Add(list, friend);
        if (RecentContactsList.Count < MaxRecentListNum)
            ChatManager.GetInstance().BuildFriendsChannel(friend.RoleID, friend.Name);
    }

    void RemoveFriend(string roleId)
    {
        Remove(FriendsList, roleId);
        Remove(GlobalFriendsList, roleId);
        if (RecentContactsList.RemoveAll(person => person.RoleID == roleId) > 0)
            SaveRecentFriendInfo();
        ChatManager.GetInstance().RemoveFriendsChannel(roleId);
    }

    /// <summary>The player's records in all lists.</summary>
    IEnumerable<FriendInfo> RecordsOf(string roleId) => lists.Select(list => Find(list, roleId)).OfType<FriendInfo>();

    /// <summary>Adds a player to a list, and requests their details.</summary>
    void Add(List<FriendInfo> list, FriendInfo person)
    {
        if (Find(list, person.RoleID) == null)
            list.Add(person);
        SendIDSelectFriend(person.RoleID, SelectFriendMessage.UpdateFriendInfo);
    }

    void Remove(List<FriendInfo> list, string roleId)
    {
        list.RemoveAll(person => person.RoleID == roleId);
        Refresh();
    }
}
