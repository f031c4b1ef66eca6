using System.Text.Json;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>Who is whose friend, who wants to be, and whom somebody doesn't want to hear.</summary>
public sealed class Friendships
{
    const int MostFriends = 45;
    const int MostBlocked = 60;
    const int MostApplications = 30;

    /// <summary>Seconds. Who has no answer by then may ask anew.</summary>
    const long LongestApplication = 7 * 24 * 60 * 60;

    /// <summary>Who doesn't want to be asked again has his peace for so many seconds.</summary>
    const int TimeOfPeace = 60;

    readonly Realm realm;
    readonly TimeProvider clock;
    readonly RecordFolder<Circle> files;

    /// <summary>Locked where rooms look into it, too.</summary>
    readonly Dictionary<ulong, Circle> circles = [];

    /// <summary>Who has been invited by whom, and waits to answer.</summary>
    readonly HashSet<(ulong Host, ulong Guest)> invitations = [];

    /// <summary>By whom somebody doesn't want to be invited again, and since when.</summary>
    readonly Dictionary<(ulong Host, ulong Guest), long> declined = [];

    public Friendships(Realm realm, string folder, TimeProvider clock)
    {
        (this.realm, this.clock) = (realm, clock);
        files = new RecordFolder<Circle>(folder);
        foreach (string name in files.Names)
        {
            if (!ulong.TryParse(name, out ulong role) || files.Load(name) is not { } circle)
                continue;
            circles[role] = circle;
            foreach (ulong other in circle.Blocked.Keys)
                realm.Chat.Block(role, other, isBlocked: true);
        }
        var lobby = realm.Lobby;
        lobby.Moved += (role, isThere) =>
        {
            Of(role).Moved = Now;
            Save(role);
            foreach (ulong friend in Of(role).Friends)
                Tell(friend, role, isThere ? NotifyType.FriendChangeScene2 : NotifyType.FriendChangeScene1);
        };
        lobby.On(ClientMessageID.ClientGetFriendListReq, Client_GetFriendListReq.Parser, ServerMessageID.ServerGetFriendListRsp,
            (role, _) => new Server_GetFriendListRsp
            {
                FriendList = { Of(role).Friends.Where(friend => realm.Players.Find(friend) != null).Select(friend => $"{friend}") },
            });
        lobby.On(ClientMessageID.ClientGetApplicationListReq, Client_GetApplicationListReq.Parser,
            ServerMessageID.ServerGetApplicationListRsp, (role, _) => new Server_GetApplicationListRsp
            {
                AppliedUIDList = { ApplicationsTo(role).Keys.Select(other => $"{other}") },
                ApplicationIDList = { ApplicationsTo(role).Values },
            });
        lobby.On(ClientMessageID.ClientGetBlockedListReq, Client_GetBlockedListReq.Parser, ServerMessageID.ServerGetBlockedListRsp,
            (role, _) => new Server_GetBlockedListRsp
            {
                BlockList = { Of(role).Blocked.Keys.Select(other => $"{other}") }, BlockTimestamp = { Of(role).Blocked.Values },
            });
        lobby.On(ClientMessageID.ClientQueryRoleInfoByUidreq, Client_QueryRoleInfoByUIDReq.Parser,
            ServerMessageID.ServerQueryRoleInfoByUidrsp, (_, request) => Describe(request));
        lobby.On(ClientMessageID.ClientQueryUidbyNameReq, Client_QueryUIDByNameReq.Parser,
            ServerMessageID.ServerQueryUidbyNameRsp, (_, request) => Find(request));
        lobby.On(ClientMessageID.ClientSendApplicationReq, Client_SendApplicationReq.Parser,
            ServerMessageID.ServerSendApplicationRsp,
            (role, request) => new Server_SendApplicationRsp { Res = Ask(role, request.Queryuid), Queryuid = request.Queryuid });
        lobby.On(ClientMessageID.ClientAgreeApplicationReq, Client_AgreeApplicationReq.Parser,
            ServerMessageID.ServerAgreeApplicationRsp, (role, request) => new Server_AgreeApplicationRsp
            {
                Res = Agree(role, request.Queryuid), Queryuid = request.Queryuid, ApplicationID = request.ApplicationID,
            });
        lobby.On(ClientMessageID.ClientDeleteApplicationReq, Client_DeleteApplicationReq.Parser,
            ServerMessageID.ServerDeleteApplicationRsp, (role, request) => new Server_DeleteApplicationRsp
            {
                Res = Refuse(role, request.Queryuid), Queryuid = request.Queryuid, ApplicationID = request.ApplicationID,
            });
        lobby.On(ClientMessageID.ClientDeleteFriendReq, Client_DeleteFriendReq.Parser, ServerMessageID.ServerDeleteFriendRsp,
            (role, request) => new Server_DeleteFriendRsp { Res = Part(role, request.Queryuid), Queryuid = request.Queryuid });
        lobby.On(ClientMessageID.ClientAddBlockReq, Client_AddBlockReq.Parser, ServerMessageID.ServerAddBlockRsp, Block);
        lobby.On(ClientMessageID.ClientDeleteBlockReq, Client_DeleteBlockReq.Parser, ServerMessageID.ServerDeleteBlockRsp,
            (role, request) => new Server_DeleteBlockRsp { Res = Unblock(role, request.Queryuid), Queryuid = request.Queryuid });
        lobby.On(ClientMessageID.ClientGetListInfoReq, Client_GetListInfoReq.Parser, ServerMessageID.ServerGetListInfoRsp,
            (_, _) => new Server_GetListInfoRsp
            {
                FriendListSize = MostFriends, BlockListSize = MostBlocked, ApplicationListSize = MostApplications,
            });
        lobby.On(ClientMessageID.ClientInviteFriendReq, Client_InviteFriendReq.Parser, ServerMessageID.ServerInviteFriendRsp, Invite);
        lobby.On(ClientMessageID.ClientInviteAck, Client_InviteAck.Parser, ServerMessageID.ServerInviteReplyAckRsp,
            (role, request) => new Server_InviteReplyAckRsp { Res = Reply(role, request) });
    }

    /// <summary>Whether a role is in the world, as clients hear it.</summary>
    internal NotifyType StatusOf(ulong role) =>
        realm.Lobby.IsThere(role) ? NotifyType.FriendChangeScene2 : NotifyType.FriendChangeScene1;

    /// <returns>When it came or went; 0: it was never there.</returns>
    internal long LastSeen(ulong role) => circles.GetValueOrDefault(role)?.Moved ?? 0;

    long Now => clock.GetUtcNow().ToUnixTimeSeconds();

    /// <summary>May be asked at any time, by anybody.</summary>
    public bool AreFriends(ulong one, ulong other)
    {
        lock (circles)
            return circles.GetValueOrDefault(one)?.Friends.Contains(other) == true;
    }

    /// <summary>As clients read it.</summary>
    static ByteString Describe(Role_Base_Info card) => ByteString.CopyFrom(JsonSerializer.SerializeToUtf8Bytes(new
    {
        role_id = card.RoleId,
        name = card.Name,
        new_level = card.Level,
        icon_md5 = card.IconMd5,
        mod_id = card.ModId,
        teamid = "0",
        avatar_color = card.Avatarcolor.Select(color => new { part = color.Part, color.R, color.G, color.B }),
        avatar_state = card.Avatarstate.Select(worn => new { state = worn.State, skin_id = worn.SkinId }),
    }));

    Server_QueryRoleInfoByUIDRsp Describe(Client_QueryRoleInfoByUIDReq request)
    {
        var answer = new Server_QueryRoleInfoByUIDRsp { Uid = request.Uid, Context = request.Context, Res = ClientRspStatus.NoUid };
        if (RoleOf(request.Uid) is not { } role)
            return answer;
        answer.Res = ClientRspStatus.Success;
        answer.RoleInfo = Describe(role.Card);
        (answer.Status, answer.StatusTime) = (StatusOf(role.Card.RoleId), LastSeen(role.Card.RoleId));
        return answer;
    }

    Server_QueryUIDByNameRsp Find(Client_QueryUIDByNameReq request) => realm.Players.Find(request.Name.ToStringUtf8()) is { } role
        ? new Server_QueryUIDByNameRsp { Uid = $"{role.Card.RoleId}", Name = request.Name, RoleInfo = Describe(role.Card) }
        : new Server_QueryUIDByNameRsp { Res = ClientRspStatus.NoUidwithName, Name = request.Name };

    ClientRspStatus Ask(RoleRecord role, string whom)
    {
        if (RoleOf(whom) is not { } other)
            return ClientRspStatus.NoUid;
        ulong id = role.Card.RoleId;
        var theirs = Of(other);
        var applications = ApplicationsTo(other);
        if (other == role)
            return ClientRspStatus.IsSelf;
        if (theirs.Friends.Contains(id))
            return ClientRspStatus.AlreadyFriend;
        if (Of(role).Blocked.ContainsKey(other.Card.RoleId))
            return ClientRspStatus.IsBlockedSelf;
        if (theirs.Blocked.ContainsKey(id))
            return ClientRspStatus.IsBlockedHim;
        if (applications.ContainsKey(id))
            return ClientRspStatus.AlreadyApply;
        if (applications.Count >= MostApplications)
            return ClientRspStatus.ApplicationFull;
        applications[id] = Now;
        Save(other);
        realm.Lobby.Tell(other.Card.RoleId, ServerMessageID.ServerApplicationNotify, new Server_ApplicationNotify
        {
            HisUid = $"{id}", ApplicationID = applications[id], Roleinfo = Describe(role.Card),
        });
        return ClientRspStatus.Success;
    }

    ClientRspStatus Agree(RoleRecord role, string whom)
    {
        if (RoleOf(whom) is not { } other || !ApplicationsTo(role).ContainsKey(other.Card.RoleId))
            return ClientRspStatus.NoApplication;
        if (Of(role).Friends.Count >= MostFriends)
            return ClientRspStatus.FriendsFullSelf;
        if (Of(other).Friends.Count >= MostFriends)
            return ClientRspStatus.FriendsFullHim;
        Of(role).Applications.Remove(other.Card.RoleId);
        Of(other).Applications.Remove(role.Card.RoleId);
        var (mine, theirs) = (Of(role), Of(other));
        lock (circles)
        {
            mine.Friends.Add(other.Card.RoleId);
            theirs.Friends.Add(role.Card.RoleId);
        }
        Save(role);
        Save(other);
        Tell(other.Card.RoleId, role, NotifyType.FriendAdd);
        return ClientRspStatus.Success;
    }

    /// <summary>Clients do it after they have agreed, too.</summary>
    ClientRspStatus Refuse(RoleRecord role, string whom)
    {
        if (ulong.TryParse(whom, out ulong other) && Of(role).Applications.Remove(other))
            Save(role);
        return ClientRspStatus.Success;
    }

    ClientRspStatus Part(RoleRecord role, string whom)
    {
        if (RoleOf(whom) is not { } other || !Of(role).Friends.Contains(other.Card.RoleId))
            return ClientRspStatus.NotFriend;
        var (mine, theirs) = (Of(role), Of(other));
        lock (circles)
        {
            mine.Friends.Remove(other.Card.RoleId);
            theirs.Friends.Remove(role.Card.RoleId);
        }
        Save(role);
        Save(other);
        Tell(other.Card.RoleId, role, NotifyType.FriendDel);
        return ClientRspStatus.Success;
    }

    Server_AddBlockRsp Block(RoleRecord role, Client_AddBlockReq request)
    {
        var answer = new Server_AddBlockRsp { Queryuid = request.Queryuid, Timestamp = Now };
        var mine = Of(role);
        if (RoleOf(request.Queryuid) is not { } other || other == role)
            answer.Res = ClientRspStatus.NoUid;
        else if (mine.Blocked.Count >= MostBlocked)
            answer.Res = ClientRspStatus.BlockFull;
        else if (!mine.Blocked.TryAdd(other.Card.RoleId, answer.Timestamp))
            answer.Res = ClientRspStatus.AlreadyBlock;
        else
        {
            realm.Chat.Block(role.Card.RoleId, other.Card.RoleId, isBlocked: true);
            mine.Applications.Remove(other.Card.RoleId);
            answer.Res = Part(role, request.Queryuid);
            Save(role);
        }
        return answer;
    }

    ClientRspStatus Unblock(RoleRecord role, string whom)
    {
        if (!ulong.TryParse(whom, out ulong other) || !Of(role).Blocked.Remove(other))
            return ClientRspStatus.NotBlock;
        realm.Chat.Block(role.Card.RoleId, other, isBlocked: false);
        Save(role);
        return ClientRspStatus.Success;
    }

    /// <summary>Those that have not waited for too long.</summary>
    Dictionary<ulong, long> ApplicationsTo(RoleRecord role)
    {
        var all = Of(role).Applications;
        foreach (var old in all.Where(one => one.Value < Now - LongestApplication).ToArray())
            all.Remove(old.Key);
        return all;
    }

    /// <summary>A friend is asked to come to where the role is.</summary>
    Server_InviteFriendRsp Invite(RoleRecord role, Client_InviteFriendReq request)
    {
        var answer = new Server_InviteFriendRsp { Inviteuid = request.Inviteuid, Seq = request.Seq, Res = ClientRspStatus.NotFriend };
        if (RoleOf(request.Inviteuid) is not { } friend || !Of(role).Friends.Contains(friend.Card.RoleId))
            return answer;
        var both = (role.Card.RoleId, friend.Card.RoleId);
        answer.Time = Math.Max(0, declined.GetValueOrDefault(both) + TimeOfPeace - Now);
        answer.Res = answer.Time > 0 ? ClientRspStatus.IsTempBlocked : ClientRspStatus.Success;
        if (answer.Time == 0)
        {
            invitations.Add(both);
            realm.Lobby.Tell(friend.Card.RoleId, ServerMessageID.ServerInviteNotify, new Server_InviteNotify
            {
                Uid = $"{role.Card.RoleId}", Inviteuid = request.Inviteuid, Seq = request.Seq,
            });
        }
        return answer;
    }

    /// <summary>The host hears whether the guest comes.</summary>
    ClientRspStatus Reply(RoleRecord role, Client_InviteAck request)
    {
        if (RoleOf(request.Inviteduid) is not { } host || !invitations.Remove((host.Card.RoleId, role.Card.RoleId)))
            return ClientRspStatus.NoUid;
        if (request.Block)
            declined[(host.Card.RoleId, role.Card.RoleId)] = Now;
        realm.Lobby.Tell(host.Card.RoleId, ServerMessageID.ServerInviteAckNotify, new Server_InviteAckNotify
        {
            Uid = request.Inviteduid, Inviteuid = $"{role.Card.RoleId}", Accept = request.Accept, Seq = request.Seq,
            Timestamp = request.Block ? TimeOfPeace : 0,
        });
        return ClientRspStatus.Success;
    }

    void Tell(ulong whom, RoleRecord about, NotifyType what) => realm.Lobby.Tell(whom, ServerMessageID.ServerFriendNotify,
        new Server_FriendNotify { ActionUID = $"{about.Card.RoleId}", ActionTimestamp = Now, Type = what, RoleInfo = Describe(about.Card) });

    RoleRecord? RoleOf(string id) => ulong.TryParse(id, out ulong role) ? realm.Players.Find(role) : null;

    Circle Of(RoleRecord role)
    {
        lock (circles)
        {
            if (!circles.TryGetValue(role.Card.RoleId, out var circle))
                circles[role.Card.RoleId] = circle = new Circle();
            return circle;
        }
    }

    void Save(RoleRecord role) => files.Save($"{role.Card.RoleId}", Of(role));

    /// <summary>What is kept of a role. Times are in seconds since 1970.</summary>
    sealed class Circle
    {
        public SortedSet<ulong> Friends { get; init; } = [];

        /// <summary>Who wants to be a friend, and since when.</summary>
        public Dictionary<ulong, long> Applications { get; init; } = [];

        public Dictionary<ulong, long> Blocked { get; init; } = [];

        /// <summary>When the role came into the world, or left it.</summary>
        public long Moved { get; set; }
    }
}
