using System.Text.Json;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>Friends, friend requests and blocked players. Friends can live in different realms.</summary>
public sealed partial class FriendLists
{
    /// <summary>Limited, because clients request the details of each suggested player.</summary>
    const int MaxSuggestions = 100;

    // Where a character is. The protocol only numbers these places.
    const NotifyType Offline = NotifyType.FriendChangeScene1;
    const NotifyType PrivateRoom = NotifyType.FriendChangeScene2;
    const NotifyType PublicRoom = NotifyType.FriendChangeScene3;

    /// <summary>A text id in the client's tables.</summary>
    const int LikedMessage = 85020;

    readonly Realm realm;
    readonly TimeProvider clock;
    readonly Records<FriendRecord> records;
    readonly Dictionary<ulong, FriendRecord> byRole = [];

    /// <summary>Accepted invitations to a host's home. They end when the host changes who may visit.</summary>
    readonly HashSet<(ulong Host, ulong Guest)> acceptedInvitations = [];

    /// <summary>Hosts who may not invite a guest again for now, with the timestamp of the guest's answer.</summary>
    readonly Dictionary<(ulong Host, ulong Guest), long> inviteCooldowns = [];

    public FriendLists(Realm realm, string kind, TimeProvider clock)
    {
        (this.realm, this.clock) = (realm, clock);
        records = new Records<FriendRecord>(realm.Database, kind);
        foreach (var (key, record) in records.All)
        {
            if (ulong.TryParse(key, out ulong role))
                byRole[role] = record;
        }
        realm.Chat.HasBlocked = HasBlocked;
        realm.Lobby.PresenceChanged += (role, isOnline) =>
        {
            RecordOf(role).Moved = Now;
            foreach (var friend in FriendsOf(role))
                Send(friend, role, isOnline ? LocationOf(role) : Offline);
            Save(role);
        };
        RegisterRequests(realm.Lobby);
    }

    /// <summary>Whether a character is online and where, in the clients' terms.</summary>
    internal NotifyType StatusOf(ulong role) =>
        realm.Lobby.IsOnline(role) && realm.Players.Find(role) is { } character ? LocationOf(character) : Offline;

    /// <summary>Notifies friends of the character's location.</summary>
    internal void SendLocation(RoleRecord role)
    {
        if (!realm.Lobby.IsOnline(role.Card.RoleId))
            return;
        foreach (var friend in FriendsOf(role))
            Send(friend, role, LocationOf(role));
    }

    /// <summary>Sends the character's new details to its friends.</summary>
    internal void SendDetails(RoleRecord role)
    {
        foreach (var friend in FriendsOf(role))
            Send(friend, ServerMessageID.ServerRoleInfoNotify, new Server_RoleInfoNotify { Roleinfo = Describe(role, friend) });
    }

    /// <summary>Notifies friends that the character was deleted, so that it disappears from their lists.</summary>
    internal void SendDeletion(RoleRecord role)
    {
        foreach (var friend in FriendsOf(role))
            Send(friend, role, NotifyType.FriendDel);
    }

    internal void SendMaxFriends(RoleRecord role) => Send(role, ServerMessageID.ServerListSizeChangeNotify, new Server_ListSizeChangeNotify
    {
        FriendListSize = MaxFriendsOf(role), BlockListSize = Limits.Instance.BlockedPlayers, ApplicationListSize = Limits.Instance.FriendRequests, Enable = true,
    });

    /// <summary>Clients list only friends in public rooms as players to invite.</summary>
    static NotifyType LocationOf(RoleRecord role) =>
        Realm.OwnerOf(role.Room) == null ? PublicRoom : PrivateRoom;

    /// <summary>Whether a character has blocked the other.</summary>
    public bool HasBlocked(ulong role, ulong other) => byRole.GetValueOrDefault(role)?.Blocked.ContainsKey(other) == true;

    /// <returns>False if nothing changes.</returns>
    internal bool SetBlocked(RoleRecord role, ulong other, bool isBlocked)
    {
        var blocked = RecordOf(role).Blocked;
        bool isChanged = isBlocked ? blocked.TryAdd(other, Now) : blocked.Remove(other);
        Save(role);
        return isChanged;
    }

    /// <returns>Which of the two has blocked the other; null if neither has.</returns>
    ClientRspStatus? BlockBetween(RoleRecord self, RoleRecord other) =>
        RecordOf(self).Blocked.ContainsKey(other.Card.RoleId) ? ClientRspStatus.IsBlockedSelf
        : RecordOf(other).Blocked.ContainsKey(self.Card.RoleId) ? ClientRspStatus.IsBlockedHim
        : null;

    /// <returns>When the character last came online or went offline; 0 if it was never online.</returns>
    internal long LastSeen(ulong role) => byRole.GetValueOrDefault(role)?.Moved ?? 0;

    long Now => clock.GetUtcNow().ToUnixTimeSeconds();

    public bool AreFriends(ulong one, ulong other) => byRole.GetValueOrDefault(one)?.Friends.Contains(other) == true;

    /// <summary>Whether the host has invited the guest, who may then enter even a closed home.</summary>
    internal bool HasInvited(ulong host, ulong guest) =>
        acceptedInvitations.Contains((host, guest)) || realm.Invitations.Find(invitation =>
            invitation.Home != null && (invitation.Host, invitation.Guest) == (host, guest)) != null;

    /// <summary>Cancels all invitations of a host who has changed who may visit.</summary>
    internal void CancelInvitationsOf(ulong host) => CancelInvitations(invitation => invitation.Host == host);

    /// <summary>Cancels invitations home, including those that were accepted.</summary>
    void CancelInvitations(Predicate<(ulong Host, ulong Guest)> match)
    {
        acceptedInvitations.RemoveWhere(match);
        realm.Invitations.Take(invitation => invitation.Home != null && match((invitation.Host, invitation.Guest)));
    }

    /// <returns>
    /// The character with this name, from any realm. One player can use the same name in several realms, so friends come first.
    /// </returns>
    internal RoleRecord? FindFor(RoleRecord role, string name) =>
        CharacterStore.Find(name, FriendsOf(role).OrderBy(friend => InRealmOf(friend) != this), Everybody);

    IEnumerable<RoleRecord> Everybody => InAllRealms.SelectMany(static friends => friends.realm.Players.All);

    /// <summary>Details in the clients' format. Only friends may know whose home the character is in.</summary>
    ByteString Describe(RoleRecord role, RoleRecord reader) => ByteString.CopyFrom(JsonSerializer.SerializeToUtf8Bytes(new
    {
        role_id = role.Card.RoleId,
        name = role.Card.Name,
        new_level = role.Card.Level,
        icon_md5 = role.Card.IconMd5,
        mod_id = role.Card.ModId,
        avatarbox = role.HeadFrame,
        status = InRealmOf(role).StatusOf(role.Card.RoleId),
        statustime = RecordOf(role).Moved,
        teamid = InRealmOf(role).realm.Teams.TeamOf(role.Card.RoleId)?.Id ?? "0",
        RoomInfo = !RecordOf(role).Friends.Contains(reader.Card.RoleId) ? null : new
        {
            name = role.Room, masterid = Realm.OwnerOf(role.Room) ?? 0, charpter = Realm.OwnerOf(role.Room) == null ? 0 : 1,
        },
        health = role.Status?.Health ?? 0,
        max_health = role.Status?.MaxHealth ?? 0,
        hunger = role.Status?.Hunger ?? 0,
        max_hunger = role.Status?.MaxHunger ?? 0,
        sanity = role.Status?.Sanity ?? 0,
        max_sanity = role.Status?.MaxSanity ?? 0,
        damage = role.Status?.Damage ?? 0,
        armor = role.Status?.Protection ?? 0,
        equip_weapon = (role.Status?.Worn ?? []).Select(worn => new { part = $"{worn.Slot}", equip = worn.Kind }),
        avatar_color = role.Card.Avatarcolor.Select(color => new { part = color.Part, color.R, color.G, color.B }),
        avatar_state = role.Card.Avatarstate.Select(worn => new { state = worn.State, skin_id = worn.SkinId }),
    }));

    Server_QueryRoleInfoByUIDRsp Describe(RoleRecord reader, Client_QueryRoleInfoByUIDReq request)
    {
        var response = new Server_QueryRoleInfoByUIDRsp { Uid = request.Uid, Context = request.Context, Res = ClientRspStatus.NoUid };
        if (RoleOf(request.Uid) is not { } role)
            return response;
        response.Res = ClientRspStatus.Success;
        response.RoleInfo = Describe(role, reader);
        (response.Status, response.StatusTime) = (InRealmOf(role).StatusOf(role.Card.RoleId), RecordOf(role).Moved);
        return response;
    }

    Server_QueryUIDByNameRsp Find(RoleRecord reader, Client_QueryUIDByNameReq request) => CharacterStore.Find(request.Name.ToStringUtf8(), Everybody) is { } role
        ? new Server_QueryUIDByNameRsp { Uid = $"{role.Card.RoleId}", Name = request.Name, RoleInfo = Describe(role, reader) }
        : new Server_QueryUIDByNameRsp { Res = ClientRspStatus.NoUidwithName, Name = request.Name };

    ClientRspStatus SendRequest(RoleRecord role, string uid)
    {
        if (RoleOf(uid) is not { } other)
            return ClientRspStatus.NoUid;
        ulong id = role.Card.RoleId;
        var otherRecord = RecordOf(other);
        var applications = ApplicationsTo(other);
        if (other == role)
            return ClientRspStatus.IsSelf;
        if (otherRecord.Friends.Contains(id))
            return ClientRspStatus.AlreadyFriend;
        if (BlockBetween(role, other) is { } error)
            return error;
        if (applications.ContainsKey(id))
            return ClientRspStatus.AlreadyApply;
        if (applications.Count >= Limits.Instance.FriendRequests)
            return ClientRspStatus.ApplicationFull;
        otherRecord.Applications[id] = Now;
        Save(other);
        Send(other, ServerMessageID.ServerApplicationNotify, new Server_ApplicationNotify
        {
            HisUid = $"{id}", ApplicationID = otherRecord.Applications[id], Roleinfo = Describe(role, other),
        });
        return ClientRspStatus.Success;
    }

    ClientRspStatus AcceptRequest(RoleRecord role, string uid)
    {
        if (RoleOf(uid) is not { } other || !ApplicationsTo(role).ContainsKey(other.Card.RoleId))
            return ClientRspStatus.NoApplication;

        // One of them may have blocked the other since the request was sent.
        if (BlockBetween(role, other) is { } error)
            return error;
        if (FriendsOf(role).Count() >= MaxFriendsOf(role))
            return ClientRspStatus.FriendsFullSelf;
        if (FriendsOf(other).Count() >= MaxFriendsOf(other))
            return ClientRspStatus.FriendsFullHim;
        RecordOf(role).Applications.Remove(other.Card.RoleId);
        RecordOf(other).Applications.Remove(role.Card.RoleId);
        RecordOf(role).Friends.Add(other.Card.RoleId);
        RecordOf(other).Friends.Add(role.Card.RoleId);
        Save(role, other);
        Send(other, role, NotifyType.FriendAdd);
        return ClientRspStatus.Success;
    }

    /// <summary>Clients also send this after accepting a request.</summary>
    ClientRspStatus DeclineRequest(RoleRecord role, string uid)
    {
        if (ulong.TryParse(uid, out ulong other) && RecordOf(role).Applications.Remove(other))
            Save(role);
        return ClientRspStatus.Success;
    }

    /// <summary>Also accepts friends whose character was deleted, because clients may still list them.</summary>
    ClientRspStatus EndFriendship(RoleRecord role, string uid)
    {
        if (!ulong.TryParse(uid, out ulong id) || !RecordOf(role).Friends.Remove(id))
            return ClientRspStatus.NotFriend;

        // If they become friends again, earlier invitations must not count.
        CancelInvitations(invitation => invitation == (role.Card.RoleId, id) || invitation == (id, role.Card.RoleId));
        if (RoleOf(id) is not { } other)
        {
            Save(role);
            return ClientRspStatus.Success;
        }
        RecordOf(other).Friends.Remove(role.Card.RoleId);
        Save(role, other);
        Send(other, role, NotifyType.FriendDel);
        return ClientRspStatus.Success;
    }

    Server_AddBlockRsp Block(RoleRecord role, Client_AddBlockReq request)
    {
        var response = new Server_AddBlockRsp { Queryuid = request.Queryuid, Timestamp = Now };
        if (RoleOf(request.Queryuid) is not { } other || other == role)
            response.Res = ClientRspStatus.NoUid;
        else if (BlockedBy(role).Length >= Limits.Instance.BlockedPlayers)
            response.Res = ClientRspStatus.BlockFull;
        else if (!SetBlocked(role, other.Card.RoleId, isBlocked: true))
            response.Res = ClientRspStatus.AlreadyBlock;
        else
        {
            RecordOf(role).Applications.Remove(other.Card.RoleId);
            // If they weren't friends, the result is NotFriend. Clients count that as a success, too.
            response.Res = EndFriendship(role, request.Queryuid);
        }
        return response;
    }

    /// <summary>Blocked characters that still exist, and since when.</summary>
    KeyValuePair<ulong, long>[] BlockedBy(RoleRecord role) => [.. RecordOf(role).Blocked.Where(blocked => RoleOf(blocked.Key) != null)];

    ClientRspStatus Unblock(RoleRecord role, string uid) =>
        ulong.TryParse(uid, out ulong other) && SetBlocked(role, other, isBlocked: false) ? ClientRspStatus.Success : ClientRspStatus.NotBlock;

    /// <summary>Friend requests from characters that still exist, and when they were sent.</summary>
    Dictionary<ulong, long> ApplicationsTo(RoleRecord role) =>
        RecordOf(role).Applications.Where(request => RoleOf(request.Key) != null).ToDictionary();

    /// <summary>Invites a friend to the player's home. Friends in other realms can't be invited.</summary>
    Server_InviteFriendRsp Invite(RoleRecord role, Client_InviteFriendReq request)
    {
        var response = new Server_InviteFriendRsp { Inviteuid = request.Inviteuid, Seq = request.Seq, Res = ClientRspStatus.NotFriend };
        if (RoleOf(request.Inviteuid) is not { } friend || !RecordOf(role).Friends.Contains(friend.Card.RoleId) || InRealmOf(friend) != this)
            return response;
        var pair = (role.Card.RoleId, friend.Card.RoleId);
        response.Time = inviteCooldowns.TryGetValue(pair, out long since)
            ? Math.Max(0, Limits.Instance.SecondsToNextRequest - (long)clock.GetElapsedTime(since).TotalSeconds) : 0;
        response.Res = response.Time > 0 ? ClientRspStatus.IsTempBlocked : ClientRspStatus.Success;
        if (response.Time == 0)
        {
            realm.Invitations.Add(new Invitation(role.Card.RoleId, friend.Card.RoleId)
            {
                Home = new Server_InviteNotify { Uid = $"{role.Card.RoleId}", Inviteuid = $"{friend.Card.RoleId}", Seq = request.Seq },
            });
        }
        return response;
    }

    /// <summary>Sends the guest's answer to the host.</summary>
    ClientRspStatus Reply(RoleRecord role, Client_InviteAck request)
    {
        if (RoleOf(request.Inviteduid) is not { } host
            || realm.Invitations.Take(invitation =>
                invitation.Home != null && (invitation.Host, invitation.Guest) == (host.Card.RoleId, role.Card.RoleId)).Count == 0)
            return ClientRspStatus.NoUid;
        if (request.Accept)
            acceptedInvitations.Add((host.Card.RoleId, role.Card.RoleId));
        if (request.Block)
            inviteCooldowns[(host.Card.RoleId, role.Card.RoleId)] = clock.GetTimestamp();
        bool isLate = !realm.Teams.IsInRoom(host.Card.RoleId);
        realm.Invitations.AddAnswer(host.Card.RoleId, () =>
        {
            Send(host, ServerMessageID.ServerInviteAckNotify, new Server_InviteAckNotify
            {
                Uid = request.Inviteduid, Inviteuid = $"{role.Card.RoleId}", Accept = request.Accept, Seq = request.Seq,
                Timestamp = request.Block ? Limits.Instance.SecondsToNextRequest : 0,
            });

            // The host's client shows a guest who accepts as on the way until it hears from them. This guest may be there already.
            if (request.Accept && (isLate || Realm.OwnerOf(role.Room) == host.Card.RoleId))
                Send(host, role, StatusOf(role.Card.RoleId));
        });
        return ClientRspStatus.Success;
    }

    ClientRspStatus Like(RoleRecord role, string uid)
    {
        if (RoleOf(uid) is not { } other)
            return ClientRspStatus.NoUid;
        if (other == role)
            return ClientRspStatus.IsSelf;
        if (RecordOf(other).Likes.Add(role.Card.RoleId))
        {
            Save(other);
            InRealmOf(other).realm.Send(other.Card.RoleId, ServerMessageID.ServerToastNtf,
                new Server_Toast_Ntf { ToastId = LikedMessage, Para = { new ChatPara { Value = role.Card.Name } } });
        }
        return ClientRspStatus.Success;
    }

    /// <summary>
    /// Suggests new friends: players who also log in through the platform, the last seen first. The server recognizes them by their
    /// own requests for suggestions.
    /// </summary>
    IEnumerable<ulong> SuggestionsFor(RoleRecord role)
    {
        if (!RecordOf(role).IsLinked)
        {
            RecordOf(role).IsLinked = true;
            Save(role);
        }
        return InAllRealms.SelectMany(friends => friends.byRole).Where(entry => entry.Value.IsLinked)
            .OrderByDescending(entry => entry.Value.Moved).Select(entry => entry.Key)
            .Where(other => other != role.Card.RoleId && RoleOf(other) != null).Take(MaxSuggestions);
    }

    /// <summary>The same as in the client's table.</summary>
    static int MaxFriendsOf(RoleRecord role) => Limits.Instance.Friends.Last(limit => limit.Key <= Math.Max(role.Card.Level, 1)).Value;

    void Send(RoleRecord recipient, RoleRecord subject, NotifyType type) => Send(recipient, ServerMessageID.ServerFriendNotify,
        new Server_FriendNotify
        {
            ActionUID = $"{subject.Card.RoleId}", ActionTimestamp = Now, Type = type, RoleInfo = Describe(subject, recipient),
        });

    void Send(RoleRecord recipient, ServerMessageID id, IMessage message) =>
        InRealmOf(recipient).realm.Lobby.Send(recipient.Card.RoleId, id, message);

    IEnumerable<RoleRecord> FriendsOf(RoleRecord role) => RecordOf(role).Friends.Select(RoleOf).OfType<RoleRecord>();

    /// <summary>The friend lists of all realms, this one's first.</summary>
    IEnumerable<FriendLists> InAllRealms => realm.OtherRealms.Select(other => other.Friends).Prepend(this);

    RoleRecord? RoleOf(string id) => ulong.TryParse(id, out ulong role) ? RoleOf(role) : null;

    RoleRecord? RoleOf(ulong role) => realm.RealmOf(role)?.Players.Find(role);

    /// <returns>The friend lists of the character's own realm.</returns>
    FriendLists InRealmOf(RoleRecord role) => realm.RealmOf(role.Card.RoleId)?.Friends ?? this;

    FriendRecord RecordOf(RoleRecord role)
    {
        var all = InRealmOf(role).byRole;
        if (!all.TryGetValue(role.Card.RoleId, out var record))
            all[role.Card.RoleId] = record = new FriendRecord();
        return record;
    }

    void Save(params RoleRecord[] roles)
    {
        foreach (var role in roles)
            InRealmOf(role).records.Save($"{role.Card.RoleId}", RecordOf(role));
    }

    /// <summary>A character's friends, requests and blocked players, as they are saved. Times are in seconds since 1970.</summary>
    sealed class FriendRecord
    {
        public SortedSet<ulong> Friends { get; init; } = [];

        /// <summary>Who has sent a friend request, and when.</summary>
        public Dictionary<ulong, long> Applications { get; init; } = [];

        public Dictionary<ulong, long> Blocked { get; init; } = [];

        /// <summary>Who likes the character.</summary>
        public HashSet<ulong> Likes { get; init; } = [];

        /// <summary>Whether the player logs in through the platform. See <see cref="SuggestionsFor"/>.</summary>
        public bool IsLinked { get; set; }

        /// <summary>When the character last came online or went offline.</summary>
        public long Moved { get; set; }
    }
}
