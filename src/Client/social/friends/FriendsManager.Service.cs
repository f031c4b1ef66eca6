/*
 * Turns the friend service's replies and notifications into changes of the manager's lists and
 * into events for the rest of the game. A successful login starts the flow: it requests the lists,
 * and the handlers below fill them as the replies arrive. List replies carry little more than ids,
 * so names, levels and the like come from role details that FriendInfoData parses. Changes of the
 * block list are also passed on to the game server, and unsentBlocks keeps those that couldn't be
 * sent. Handlers for invitations and status changes share the small helpers at the end.
 */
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
        // Nothing is requested or loaded after a failed login. The recent lists are loaded before
        // the NPC is added, because AddNpcFriend puts the NPC at the front of the contacts that
        // are already there. Both calls can be repeated at another login: the first returns once
        // the lists are loaded, the second when the NPC is in the friends list.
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
            // A friend is listed even if the id isn't a number. Only numeric ids can go into the
            // guild name request, which asks for all of them at once instead of once per friend.
            AddFriendsList(new FriendInfo { RoleID = role });
            if (long.TryParse(role, CultureInfo.InvariantCulture, out long id))
                names.RoleidList.Add(id);
        }
        Send(names);
    }

    internal void ON_Server_GetGlobalFriendListRsp(Server_GetGlobalFriendListRsp response)
    {
        foreach (string role in response.FriendList)
            AddGlobalFriendsList(new FriendInfo { RoleID = role });
        // Raised once after the loop, so listeners get the final number, and they get it for an
        // empty list too.
        GameEvents.GetCurrentFriendsNum.Raise(FriendsNum);
    }

    internal void ON_Server_GetFriendChainRsp(Server_GetFriendChainRsp response)
    {
        if (response.Res != ClientRspStatus.Success)
            return;
        // Cleared only after the status check, so a failed reply keeps the friends from the
        // previous one.
        FaceBookList.Clear();
        foreach (var person in response.Friendlist)
        {
            AddFaceBookFriendsList(new FaceBookFriendInfo
            {
                RoleID = person.RoleID, PictureUrl = person.PictureURL, FriendType = FriendTypeEnum.FACEBOOK,
            });
        }
        GameEvents.LevelMsg_OnRefreshFriendsList.Raise(null);
    }

    internal void SetFriendsGuildName(Server_Get_Guildname_Rsp response)
    {
        bool hasChanged = false;
        foreach (var guild in response.Guildlist)
        {
            // Without a guild the name becomes empty, which also clears the name of a guild that
            // the friend has left.
            string name = guild.Has ? guild.Guildname : "";
            // Skips characters who aren't in the friends list and names that stay the same, so the
            // list is refreshed at most once, and only for a real change.
            if (Find(FriendsList, $"{guild.Roleid}") is not { } friend || friend.GuildName == name)
                continue;
            friend.GuildName = name;
            hasChanged = true;
        }
        if (hasChanged)
            GameEvents.LevelMsg_OnRefreshFriendsList.Raise(null);
    }

    internal void ON_Server_GetApplicationListRsp(Server_GetApplicationListRsp response)
    {
        if (response.Res != ClientRspStatus.Success)
            return;
        // Zip pairs the two lists by position and stops at the shorter one: three ids with two
        // application ids give two requests, and the third is ignored.
        foreach (var (role, time) in response.AppliedUIDList.Zip(response.ApplicationIDList))
        {
            // The application id doubles as the time of the request. Time must keep it unchanged,
            // because SendAgreeApplication and SendDeleteApplication cast it back to name the
            // request to the service.
            var person = new FriendInfo { RoleID = role, Time = (ulong)time };
            // A request that is no longer valid is not listed but deleted at the service, and its
            // sender can't apply again for a while.
            if (IsValidTime(time))
                AddApplication(person);
            else
                SendDeleteApplication(person, isTemporarilyBlocked: true);
        }
    }

    internal void ON_Server_GetBlockedListRsp(Server_GetBlockedListRsp response)
    {
        for (int i = 0; i < response.BlockList.Count; i++)
        {
            // A missing timestamp counts as 0 rather than dropping the entry: with three ids and
            // two timestamps, the third player is still blocked, with time 0.
            ulong time = i < response.BlockTimestamp.Count ? (ulong)response.BlockTimestamp[i] : 0;
            AddBlockList(new FriendInfo { RoleID = response.BlockList[i], Time = time });
            SendBlock(ToBlock, response.BlockList[i]);
        }
    }

    internal void ON_Server_QueryRoleInfoByUIDRsp(Server_QueryRoleInfoByUIDRsp response)
    {
        // Stays null if the query failed or the details can't be parsed. The cases below treat
        // that differently.
        FriendInfo? found = null;
        if (response.Res == ClientRspStatus.Success && FriendInfoData.Parse(response.RoleInfo) is { } details)
        {
            found = new FriendInfo { RoleID = response.Uid, StatusTime = response.StatusTime };
            found.SetInfoData(details);
            found.SetStatus(response.Status);
        }
        // The context is the one given to SendIDSelectFriend, and decides who hears of the result.
        // An update without details matches no case and changes nothing, while the searches report
        // a failure as well.
        switch (response.Context)
        {
            case SelectFriendMessage.UpdateFriendInfo when found != null:
                ChatManager.GetInstance().GetFriendsChannel(found.RoleID)?.FromUserName = found.Name;
                UpdateFriendsInfo(found);
                break;
            case SelectFriendMessage.SearchFriend:
                GameEvents.LevelMsg_OnSearchFriend.Raise(found);
                break;
            case SelectFriendMessage.SearchPersonInfo:
                // Listeners to this event get a record with just the id when nothing was found,
                // whereas the other two searches raise null.
                GameEvents.LevelMsg_OnSearchPersonInfo.Raise(found ?? new FriendInfo { RoleID = response.Uid });
                break;
            case SelectFriendMessage.SearchDungeonPerson:
                GameEvents.LevelMsg_OnDungeonChatPerson.Raise(found);
                break;
        }
    }

    internal void ON_Server_RoleInfoNotify(Server_RoleInfoNotify notification)
    {
        if (FriendInfoData.Parse(notification.Roleinfo) is { } details)
            UpdateFriendsInfo(details);
    }

    internal void ON_Server_QueryUIDByNameRsp(Server_QueryUIDByNameRsp response)
    {
        var data = response.Res == ClientRspStatus.Success ? FriendInfoData.Parse(response.RoleInfo) : null;
        // The search was by name, so the id has to come from the parsed details. Null is raised if
        // there are none, which tells the listeners that the search has ended without a result.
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
        AddApplication(person);
        GameEvents.LevelMsg_OnApplicationNotify.Raise(true);
        FunctionStateTipManager.Instance.AddFunctionTip(FriendsTip, value: 0);
    }

    internal void ON_Server_AgreeApplicationRsp(Server_AgreeApplicationRsp response)
    {
        ShowRejection(response.Res);
        if (response.Res == ClientRspStatus.Success)
            AcceptFriend(response.Queryuid);
        if (response.Res is ClientRspStatus.FriendsFullSelf or ClientRspStatus.FriendsFullHim)
            return; // The player can accept the request later, when there is room.
        // Any other result ends the request, success included. With AlreadyFriend, for example,
        // text 84220 is shown, nobody is accepted, and the request is still deleted.
        // IsTemporarilyBlocked is left at false, so the sender may apply again.
        Send(new Client_DeleteApplicationReq
        {
            Appid = appid, Myuid = CurrentUserID, Queryuid = response.Queryuid, ApplicationID = response.ApplicationID,
        });
    }

    internal void ON_Server_DeleteApplicationRsp(Server_DeleteApplicationRsp response)
    {
        if (response.Res == ClientRspStatus.Success)
            RefuseFriend(response.Queryuid);
        // Checked after RefuseFriend, and after a failure too. It is the counterpart of the true
        // that ON_Server_ApplicationNotify raises.
        if (ApplyFriendsList.Count == 0)
            GameEvents.LevelMsg_OnApplicationNotify.Raise(false);
    }

    internal void ON_Server_DeleteFriendRsp(Server_DeleteFriendRsp response)
    {
        if (response.Res == ClientRspStatus.Success)
            DeleteFriendsList(GetFriendWithRoleID(response.Queryuid));
    }

    internal void ON_Server_AddBlockRsp(Server_AddBlockRsp response)
    {
        // NotFriend still means that the player is to be blocked. It only skips the removal from
        // the friends list.
        if (response.Res is not (ClientRspStatus.Success or ClientRspStatus.NotFriend))
            return;
        if (response.Res == ClientRspStatus.Success)
            DeleteFriendsList(GetFriendWithRoleID(response.Queryuid));
        AddBlockList(new FriendInfo { RoleID = response.Queryuid, Time = (ulong)response.Timestamp });
        SendBlock(ToBlock, response.Queryuid);
    }

    internal void ON_Server_DeleteBlockRsp(Server_DeleteBlockRsp response)
    {
        if (response.Res != ClientRspStatus.Success)
            return;
        DeleteBlockList(response.Queryuid);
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
        // Other results need no change here, since SendInviteFriendReq has already set the friend
        // to WAITING.
        if (response.Res == ClientRspStatus.IsTempBlocked)
            SetInvite(response.Inviteuid, FriendInviteState.BLOCKED, response.Time);
    }

    internal void ON_Server_InviteAckNotify(Server_InviteAckNotify notification)
    {
        const int SecondsAfterDeclining = 10;
        // Accepting passes the friend's current InviteTime on, so only the state changes.
        // Otherwise a timestamp other than 0 means that invitations are blocked, and 0 means a
        // plain refusal, which is shown for 10 seconds.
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
                // The details must be set before AddNewFriend, which picks the list by area, and
                // before the toast, which shows the name.
                added.SetInfoData(FriendInfoData.Parse(notification.RoleInfo));
                AddNewFriend(added);
                if (GetApplicationListItem(notification.ActionUID) is { } application)
                    SendDeleteApplication(application); // Both players had sent a friend request.
                GameEvents.GameMsg_ShowToast.Raise(LanguageManager.Instance.GetTextNotParseValue(NewFriendText, added.Name));
                FunctionStateTipManager.Instance.AddFunctionTip(FriendsTip, value: 0);
                break;
            case NotifyType.FriendDel:
                DeleteFriendsList(GetFriendWithRoleID(notification.ActionUID));
                break;
            default:
                // The remaining types tell where the friend is now. Characters who aren't friends
                // are ignored.
                if (FindFriend(notification.ActionUID) is { } friend)
                    UpdateStatus(friend, notification);
                break;
        }
    }

    /// <summary>Game servers may have a chat of their own, so they need the block list.</summary>
    void SendBlock(uint operation, string roleId)
    {
        // Removing the old entry first leaves only the latest change of each character. If a block
        // and then an unblock fail to be sent, just the unblock (1) is kept, and a successful
        // message leaves nothing behind.
        unsentBlocks.Remove(roleId);
        if (!GNetUtil.SendNetMessage(new Client_BlackList_Req { Operator = operation, BlackUid = roleId }, GGameTcpConnect.Name))
            unsentBlocks[roleId] = operation;
    }

    void UpdateStatus(FriendInfo friend, Server_FriendNotify notification)
    {
        const int OnlineText = 84215;
        const int OfflineText = 84216;
        const NotifyType Offline = FriendPlace.Offline;
        // Compares the old status with the new one, so it must come before OnEntered. Only a step
        // between Offline and a higher value is announced; moving from one online place to another
        // shows nothing.
        if (friend.Status == Offline && notification.Type > Offline || notification.Type == Offline && friend.Status > Offline)
        {
            int text = notification.Type == Offline ? OfflineText : OnlineText;
            ChatManager.GetInstance().ShowInMiniChat(LanguageManager.Instance.GetTextNotParseValue(text, friend.Name));
        }
        friend.OnEntered(notification.Type);
        friend.StatusTime = notification.ActionTimestamp;
        friend.SetInfoData(FriendInfoData.Parse(notification.RoleInfo));
        UpdateFriendsInfo(friend);
    }

    /// <summary>
    /// Replaces the limits read from the tables. A later level change sets the maximum number of
    /// friends again through SetMaxFriendsListNum.
    /// </summary>
    void SetListsInfo(int friends, int blocked, int applications) =>
        (MaxFriendsNum, MaxBlackListNum, MaxApplyFriendsListNum) = (friends, blocked, applications);

    void SetInvite(string roleId, FriendInviteState state, long seconds)
    {
        // For somebody who isn't a friend no state is set, but the refresh is still raised.
        FindFriend(roleId)?.SetInvite(state, seconds);
        GameEvents.LevelMsg_OnRefreshFriendsList.Raise(null);
    }

    static void ShowRejection(ClientRspStatus status)
    {
        // A status without a text, such as Success, shows nothing, so callers can pass any result.
        if (rejectionTexts.TryGetValue(status, out int text))
            GameEvents.GameMsg_ShowToast.Raise(LanguageManager.Instance.GetText(text));
    }

    void AddNewFriend(FriendInfo person)
    {
        // Clears an application id that Time may hold from a friend request.
        person.Time = 0;
        if (person.AreaId == AreaId)
            AddFriendsList(person);
        else
            AddGlobalFriendsList(person);
        // Raised after the player was added, so that FriendsNum is read from the updated lists.
        GameEvents.AddFriends.Raise(FriendsNum);
    }
}
