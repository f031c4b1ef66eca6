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

    /// <summary>The feature that gets a tip after a new friend or friend request.</summary>
    const int FriendsTip = 516;

    /// <summary>Changes of the block list that the game server hasn't received, by character.</summary>
    readonly Dictionary<string, uint> untold = [];

    /// <summary>The texts that explain why a request was rejected.</summary>
    static readonly Dictionary<ClientRspStatus, int> refusals = new()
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

    internal void ON_Server_LoginFriendRsp(Server_LoginFriendRsp answer)
    {
        if (answer.Res != ClientRspStatus.Success)
        {
            Log.Warning($"好友服登陆失败:{answer.Res}");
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

    internal void ON_Server_GetFriendListRsp(Server_GetFriendListRsp answer)
    {
        var names = new Client_Get_Guildname_Req();
        foreach (string role in answer.FriendList)
        {
            AddFriend(new FriendInfo { RoleID = role }, FriendsList);
            if (long.TryParse(role, CultureInfo.InvariantCulture, out long id))
                names.RoleidList.Add(id);
        }
        Send(names);
    }

    internal void ON_Server_GetGlobalFriendListRsp(Server_GetGlobalFriendListRsp answer)
    {
        foreach (string role in answer.FriendList)
            AddFriend(new FriendInfo { RoleID = role }, GlobalFriendsList);
        GameEvents.GetCurrentFriendsNum.Raise(FriendsNum);
    }

    internal void ON_Server_GetFriendChainRsp(Server_GetFriendChainRsp answer)
    {
        if (answer.Res != ClientRspStatus.Success)
            return;
        FaceBookList.Clear();
        foreach (var person in answer.Friendlist)
        {
            Add(FaceBookList, new FaceBookFriendInfo
            {
                RoleID = person.RoleID, PictureUrl = person.PictureURL, FriendType = FriendTypeEnum.FACEBOOK,
            });
        }
        GameEvents.LevelMsg_OnRefreshFriendsList.Raise(null);
    }

    internal void SetFriendsGuildName(Server_Get_Guildname_Rsp answer)
    {
        foreach (var guild in answer.Guildlist.Where(guild => guild.Has))
            Find(FriendsList, $"{guild.Roleid}")?.GuildName = guild.Guildname;
    }

    internal void ON_Server_GetApplicationListRsp(Server_GetApplicationListRsp answer)
    {
        if (answer.Res != ClientRspStatus.Success)
            return;
        foreach (var (role, time) in answer.AppliedUIDList.Zip(answer.ApplicationIDList))
        {
            var person = new FriendInfo { RoleID = role, Time = (ulong)time };
            if (IsValidTime(time))
                Add(ApplyFriendsList, person);
            else
                SendDeleteApplication(person, isTemporarilyBlocked: true);
        }
    }

    internal void ON_Server_GetBlockedListRsp(Server_GetBlockedListRsp answer)
    {
        for (int i = 0; i < answer.BlockList.Count; i++)
        {
            ulong time = i < answer.BlockTimestamp.Count ? (ulong)answer.BlockTimestamp[i] : 0;
            Add(BlackList, new FriendInfo { RoleID = answer.BlockList[i], Time = time });
            TellGame(ToBlock, answer.BlockList[i]);
        }
    }

    internal void ON_Server_QueryRoleInfoByUIDRsp(Server_QueryRoleInfoByUIDRsp answer)
    {
        bool isKnown = answer.Res == ClientRspStatus.Success;
        switch (answer.Context)
        {
            case SelectFriendMessage.UpdateFriendInfo when isKnown:
                foreach (var person in Known(answer.Uid))
                {
                    Describe(person);
                    ChatManager.GetInstance().GetFriendsChannel(person.RoleID)?.FromUserName = person.Name;
                }
                Refresh();
                break;
            case SelectFriendMessage.SearchFriend:
                GameEvents.LevelMsg_OnSearchFriend.Raise(isKnown ? Describe(new FriendInfo { RoleID = answer.Uid }) : null);
                break;
            case SelectFriendMessage.SearchPersonInfo:
                var asked = new FriendInfo { RoleID = answer.Uid };
                GameEvents.LevelMsg_OnSearchPersonInfo.Raise(isKnown ? Describe(asked) : asked);
                break;
            case SelectFriendMessage.SearchDungeonPerson:
                GameEvents.LevelMsg_OnDungeonChatPerson.Raise(isKnown ? Describe(new FriendInfo { RoleID = answer.Uid }) : null);
                break;
        }

        FriendInfo Describe(FriendInfo person)
        {
            person.SetInfoData(FriendInfoData.Parse(answer.RoleInfo));
            (person.Status, person.StatusTime) = (answer.Status, answer.StatusTime);
            return person;
        }
    }

    internal void ON_Server_RoleInfoNotify(Server_RoleInfoNotify notice)
    {
        if (FriendInfoData.Parse(notice.Roleinfo) is not { } data)
            return;
        foreach (var person in Known($"{data.role_id}"))
            person.SetInfoData(data);
        GameEvents.LevelMsg_OnRefreshFriendsList.Raise(null);
    }

    internal void ON_Server_QueryUIDByNameRsp(Server_QueryUIDByNameRsp answer)
    {
        var data = answer.Res == ClientRspStatus.Success ? FriendInfoData.Parse(answer.RoleInfo) : null;
        var found = data == null ? null : new FriendInfo { RoleID = $"{data.role_id}" };
        found?.SetInfoData(data);
        GameEvents.LevelMsg_OnSearchFriend.Raise(found);
    }

    internal void ON_Server_SendApplicationRsp(Server_SendApplicationRsp answer)
    {
        Explain(answer.Res);
        GameEvents.LevelMsg_OnSendApplicationRsp.Raise(answer);
    }

    internal void ON_Server_ApplicationNotify(Server_ApplicationNotify notice)
    {
        var person = new FriendInfo { RoleID = notice.HisUid, Time = (ulong)notice.ApplicationID };
        person.SetSimpleInfo(FriendInfoData.Parse(notice.Roleinfo));
        Add(ApplyFriendsList, person);
        GameEvents.LevelMsg_OnApplicationNotify.Raise(true);
        FunctionStateTipManager.Instance.AddFunctionTip(FriendsTip, 0);
    }

    internal void ON_Server_AgreeApplicationRsp(Server_AgreeApplicationRsp answer)
    {
        Explain(answer.Res);
        if (answer.Res == ClientRspStatus.Success)
        {
            var friend = GetApplicationListItem(answer.Queryuid) ?? new FriendInfo { RoleID = answer.Queryuid };
            Befriend(friend);
            ApplyFriendsList.Remove(friend);
            Refresh(friend);
        }
        Send(new Client_DeleteApplicationReq
        {
            Appid = appid, Myuid = CurrentUserID, Queryuid = answer.Queryuid, ApplicationID = answer.ApplicationID,
        });
    }

    internal void ON_Server_DeleteApplicationRsp(Server_DeleteApplicationRsp answer)
    {
        if (answer.Res == ClientRspStatus.Success)
        {
            Remove(ApplyFriendsList, answer.Queryuid);
            GameEvents.LevelMsg_OnDeleteApplication.Raise(answer.Queryuid);
        }
        if (ApplyFriendsList.Count == 0)
            GameEvents.LevelMsg_OnApplicationNotify.Raise(false);
    }

    internal void ON_Server_DeleteFriendRsp(Server_DeleteFriendRsp answer)
    {
        if (answer.Res == ClientRspStatus.Success)
            Part(answer.Queryuid);
    }

    internal void ON_Server_AddBlockRsp(Server_AddBlockRsp answer)
    {
        if (answer.Res is not (ClientRspStatus.Success or ClientRspStatus.NotFriend))
            return;
        if (answer.Res == ClientRspStatus.Success)
            Part(answer.Queryuid);
        Add(BlackList, new FriendInfo { RoleID = answer.Queryuid, Time = (ulong)answer.Timestamp });
        TellGame(ToBlock, answer.Queryuid);
    }

    internal void ON_Server_DeleteBlockRsp(Server_DeleteBlockRsp answer)
    {
        if (answer.Res != ClientRspStatus.Success)
            return;
        Remove(BlackList, answer.Queryuid);
        TellGame(ToUnblock, answer.Queryuid);
    }

    internal void ON_Server_GetListInfoRsp(Server_GetListInfoRsp answer)
    {
        if (answer.Res == ClientRspStatus.Success)
            SetListsInfo(answer.FriendListSize, answer.BlockListSize, answer.ApplicationListSize);
    }

    internal void ON_Server_ListSizeChangeNotify(Server_ListSizeChangeNotify notice)
    {
        SetListsInfo(notice.FriendListSize, notice.BlockListSize, notice.ApplicationListSize);
        GameEvents.LevelMsg_OnRefreshFriendsList.Raise(null);
    }

    internal void ON_Server_InviteFriendRsp(Server_InviteFriendRsp answer)
    {
        if (answer.Res == ClientRspStatus.IsTempBlocked)
            SetInvite(answer.Inviteuid, FriendInviteState.BLOCKED, answer.Time);
    }

    internal void ON_Server_InviteAckNotify(Server_InviteAckNotify notice)
    {
        const int TimeAfterRefusal = 10;
        if (notice.Accept)
            SetInvite(notice.Inviteuid, FriendInviteState.ENTERING, FindFriend(notice.Inviteuid)?.InviteTime ?? 0);
        else if (notice.Timestamp != 0)
            SetInvite(notice.Inviteuid, FriendInviteState.BLOCKED, notice.Timestamp);
        else
            SetInvite(notice.Inviteuid, FriendInviteState.INFUSED, TimeAfterRefusal);
    }

    /// <summary>A friend's status has changed, or a friendship has started or ended.</summary>
    internal void ON_Server_FriendNotify(Server_FriendNotify notice)
    {
        switch (notice.Type)
        {
            case NotifyType.FriendAdd:
                const int IsFriendNow = 10300039;
                var added = new FriendInfo { RoleID = notice.ActionUID };
                added.SetInfoData(FriendInfoData.Parse(notice.RoleInfo));
                Befriend(added);
                if (GetApplicationListItem(notice.ActionUID) is { } asked)
                    SendDeleteApplication(asked); // Both players had applied.
                GameEvents.GameMsg_ShowToast.Raise(LanguageManager.Instance.GetTextNotParseValue(IsFriendNow, added.Name));
                FunctionStateTipManager.Instance.AddFunctionTip(FriendsTip, 0);
                break;
            case NotifyType.FriendDel:
                Part(notice.ActionUID);
                break;
            default:
                if (FindFriend(notice.ActionUID) is { } friend)
                    Meet(friend, notice);
                break;
        }
    }

    /// <summary>Game servers may have a chat of their own, so they need the block list.</summary>
    void TellGame(uint what, string roleId)
    {
        untold.Remove(roleId);
        if (!GNetUtil.SendNetMessage(new Client_BlackList_Req { Operator = what, BlackUid = roleId }, GGameTcpConnect.Name))
            untold[roleId] = what;
    }

    void Meet(FriendInfo friend, Server_FriendNotify notice)
    {
        const int Came = 84215;
        const int Left = 84216;
        const NotifyType Away = NotifyType.FriendChangeScene1;
        var was = friend.Status;
        var data = FriendInfoData.Parse(notice.RoleInfo);
        foreach (var person in Known(friend.RoleID))
        {
            (person.Status, person.StatusTime) = (notice.Type, notice.ActionTimestamp);
            person.SetInfoData(data);
        }
        if (was == Away && notice.Type > Away || notice.Type == Away && was > Away)
            ChatManager.GetInstance().ShowInMiniChat(LanguageManager.Instance.GetTextNotParseValue(was == Away ? Came : Left, friend.Name));
        Refresh();
    }

    void SetListsInfo(int friends, int blocked, int applications) =>
        (MaxFriendsNum, MaxBlackListNum, MaxApplyFriendsListNum) = (friends, blocked, applications);

    void SetInvite(string roleId, FriendInviteState state, long seconds)
    {
        FindFriend(roleId)?.SetInvite(state, seconds);
        GameEvents.LevelMsg_OnRefreshFriendsList.Raise(null);
    }

    static void Explain(ClientRspStatus status)
    {
        if (refusals.TryGetValue(status, out int text))
            GameEvents.GameMsg_ShowToast.Raise(LanguageManager.Instance.GetText(text));
    }

    void Befriend(FriendInfo person)
    {
        person.Time = 0;
        AddFriend(person, person.AreaId == AreaId ? FriendsList : GlobalFriendsList);
        GameEvents.AddFriends.Raise(FriendsNum);
    }

    /// <summary>Friends can be written to at once, but don't displace players from a full list of recent contacts.</summary>
    void AddFriend(FriendInfo friend, List<FriendInfo> list)
    {
        Add(list, friend);
        if (RecentContactsList.Count < MaxRecentListNum)
            ChatManager.GetInstance().BuildFriendsChannel(friend.RoleID, friend.Name);
    }

    void Part(string roleId)
    {
        Remove(FriendsList, roleId);
        Remove(GlobalFriendsList, roleId);
        if (RecentContactsList.RemoveAll(person => person.RoleID == roleId) > 0)
            SaveRecentFriendInfo();
        ChatManager.GetInstance().RemoveFriendsChannel(roleId);
    }

    /// <summary>The player's records in all lists.</summary>
    IEnumerable<FriendInfo> Known(string roleId) => lists.Select(list => Find(list, roleId)).OfType<FriendInfo>();

    /// <summary>Also requests the player's details.</summary>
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
