using System.Text.Json;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>Who is whose friend, who wants to be, and whom somebody doesn't want to hear. Friends may live in different realms.</summary>
public sealed partial class Friendships
{
    const int MostBlocked = 60;
    const int MostApplications = 30;

    /// <summary>Clients ask for more about each of them.</summary>
    const int MostLinked = 100;

    /// <summary>Seconds. Who has no answer by then may ask anew.</summary>
    const long LongestApplication = 7 * 24 * 60 * 60;

    /// <summary>Seconds after which nobody counts on somebody any more who hasn't come.</summary>
    const long LongestAbsence = 30 * 24 * 60 * 60;

    /// <summary>Seconds. When nobody at all has come for longer, nobody could: the servers were off, or the clock is wrong.</summary>
    const long LongestPause = 7 * 24 * 60 * 60;

    /// <summary>Who doesn't want to be asked again has his peace for so many seconds.</summary>
    const int TimeOfPeace = 60;

    /// <summary>What one realm's service changes may belong to another one's, and rooms look into it, too.</summary>
    static readonly Lock gate = new();

    readonly Realm realm;
    readonly TimeProvider clock;
    readonly RecordFolder<Circle> files;
    readonly Dictionary<ulong, Circle> circles = [];

    /// <summary>Whose circles aren't written down yet.</summary>
    readonly HashSet<ulong> unsaved = [];

    /// <summary>When somebody came or went last, and when somebody first did after the last long pause.</summary>
    long latest, reopened;

    /// <summary>Who has said yes to somebody's invitation home since that one last said who may come.</summary>
    readonly HashSet<(ulong Host, ulong Guest)> expected = [];

    /// <summary>By whom somebody doesn't want to be invited again, and since which timestamp.</summary>
    readonly Dictionary<(ulong Host, ulong Guest), long> declined = [];

    public Friendships(Realm realm, string folder, TimeProvider clock)
    {
        (this.realm, this.clock) = (realm, clock);
        AtomicFiles.FinishAll(folder);
        files = new RecordFolder<Circle>(folder);
        foreach (string name in files.Names)
        {
            if (!ulong.TryParse(name, out ulong role) || files.Load(name) is not { } circle)
                continue;
            circles[role] = circle;
            (latest, reopened) = (Math.Max(latest, circle.Moved), Math.Max(reopened, circle.Reopened));
            foreach (ulong other in circle.Blocked.Keys)
                realm.Chat.Block(role, other, isBlocked: true);
        }
        var lobby = realm.Lobby;
        lobby.Moved += (role, isThere) =>
        {
            lock (gate)
            {
                if (IsPause) // Who leaves may have been there all the time, while the machine slept.
                    Of(role).Reopened = reopened = Now;
                Of(role).Moved = latest = Now;
                foreach (var friend in FriendsOf(role))
                    Tell(friend, role, isThere ? PlaceOf(role) : NotifyType.FriendChangeScene1);
                Save(role);
            }
        };
        AnswerRequests();
        lobby.Keeping += Keep;
    }

    /// <summary>Whether a role is in the world, and where, as clients hear it.</summary>
    internal NotifyType StatusOf(ulong role) =>
        realm.Lobby.IsThere(role) && realm.Players.Find(role) is { } known ? PlaceOf(known) : NotifyType.FriendChangeScene1;

    /// <summary>A role has come to another room: its friends hear where it is.</summary>
    internal void Follow(RoleRecord role) => realm.Lobby.Post(() =>
    {
        if (!realm.Lobby.IsThere(role.Card.RoleId))
            return;
        lock (gate)
        {
            foreach (var friend in FriendsOf(role))
                Tell(friend, role, PlaceOf(role));
        }
    });

    /// <summary>A role looks otherwise from now on.</summary>
    internal void Show(RoleRecord role) => realm.Lobby.Post(() =>
    {
        lock (gate)
        {
            foreach (var friend in FriendsOf(role))
                Tell(friend, ServerMessageID.ServerRoleInfoNotify, new Server_RoleInfoNotify { Roleinfo = Describe(role, friend) });
        }
    });

    /// <summary>The role was deleted: its friends see it on their lists no longer.</summary>
    internal void Forget(RoleRecord role)
    {
        lock (gate)
        {
            foreach (var friend in FriendsOf(role))
                Tell(friend, role, NotifyType.FriendDel);
        }
    }

    /// <summary>A role has come to another level, and may have more friends from now on.</summary>
    internal void TellLimits(RoleRecord role) => realm.Lobby.Post(() =>
        Tell(role, ServerMessageID.ServerListSizeChangeNotify, new Server_ListSizeChangeNotify
        {
            FriendListSize = MostFriendsOf(role), BlockListSize = MostBlocked, ApplicationListSize = MostApplications, Enable = true,
        }));

    /// <summary>Somebody's own world, or the valley, from where he can be invited.</summary>
    static NotifyType PlaceOf(RoleRecord role) =>
        Realm.OwnerOf(role.Room) == null ? NotifyType.FriendChangeScene3 : NotifyType.FriendChangeScene2;

    /// <returns>Which of the two doesn't want to hear the other, if one of them doesn't.</returns>
    ClientRspStatus? BlockBetween(RoleRecord self, RoleRecord other) =>
        Of(self).Blocked.ContainsKey(other.Card.RoleId) ? ClientRspStatus.IsBlockedSelf
        : Of(other).Blocked.ContainsKey(self.Card.RoleId) ? ClientRspStatus.IsBlockedHim
        : null;

    /// <returns>When it came or went; 0: it was never there.</returns>
    internal long LastSeen(ulong role)
    {
        lock (gate)
            return circles.GetValueOrDefault(role)?.Moved ?? 0;
    }

    /// <summary>Others had better do without him. While nobody could come, nobody is missed.</summary>
    internal bool IsLongGone(ulong role) =>
        !realm.Lobby.IsThere(role) && !IsPause && Math.Max(LastSeen(role), reopened) < Now - LongestAbsence;

    bool IsPause => latest < Now - LongestPause;

    long Now => clock.GetUtcNow().ToUnixTimeSeconds();

    /// <summary>May be asked at any time, by anybody.</summary>
    public bool AreFriends(ulong one, ulong other)
    {
        lock (gate)
            return circles.GetValueOrDefault(one)?.Friends.Contains(other) == true;
    }

    /// <summary>Whether a host has invited the guest, who may come then though nobody else may.</summary>
    internal bool Expects(ulong host, ulong guest)
    {
        lock (gate)
            return expected.Contains((host, guest)) || realm.Invitations.Find(one => one.Home != null && (one.Host, one.Guest) == (host, guest)) != null;
    }

    /// <summary>The host says anew who may come.</summary>
    internal void ExpectNobody(ulong host)
    {
        lock (gate)
            EndInvitations(one => one.Host == host);
    }

    /// <summary>Also those to which somebody has said yes.</summary>
    void EndInvitations(Predicate<(ulong Host, ulong Guest)> which)
    {
        expected.RemoveWhere(which);
        realm.Invitations.Take(one => one.Home != null && which((one.Host, one.Guest)));
    }

    /// <returns>
    /// Whom the role means by a name, wherever he lives. In old worlds somebody may have that of a friend in another realm: the friend
    /// comes first.
    /// </returns>
    internal RoleRecord? FindFor(RoleRecord role, string name)
    {
        var wanted = new ComparedName(name);
        lock (gate)
        {
            return FriendsOf(role).OrderBy(friend => At(friend) != this)
                .FirstOrDefault(friend => friend.ComparedName.IsSame(wanted)) ?? Find(name);
        }
    }

    RoleRecord? Find(string name) => Everywhere.Select(friends => friends.realm.Players.Find(name)).FirstOrDefault(found => found != null);

    /// <summary>As clients read it. At whose home he is only his friends are to know.</summary>
    ByteString Describe(RoleRecord role, RoleRecord reader) => ByteString.CopyFrom(JsonSerializer.SerializeToUtf8Bytes(new
    {
        role_id = role.Card.RoleId,
        name = role.Card.Name,
        new_level = role.Card.Level,
        icon_md5 = role.Card.IconMd5,
        mod_id = role.Card.ModId,
        avatarbox = role.HeadFrame,
        status = At(role).StatusOf(role.Card.RoleId),
        statustime = Of(role).Moved,
        teamid = At(role).realm.Teams.NameOf(role.Card.RoleId) ?? "0",
        RoomInfo = !Of(role).Friends.Contains(reader.Card.RoleId) ? null : new
        {
            name = role.Room, masterid = Realm.OwnerOf(role.Room) ?? 0, charpter = Realm.OwnerOf(role.Room) == null ? 0 : 1,
        },
        health = role.Bearing?.Health ?? 0,
        max_health = role.Bearing?.MostHealth ?? 0,
        hunger = role.Bearing?.Hunger ?? 0,
        max_hunger = role.Bearing?.MostHunger ?? 0,
        sanity = role.Bearing?.Mind ?? 0,
        max_sanity = role.Bearing?.MostMind ?? 0,
        damage = role.Bearing?.Damage ?? 0,
        armor = role.Bearing?.Guard ?? 0,
        equip_weapon = (role.Bearing?.Worn ?? []).Select(worn => new { part = $"{worn.Slot}", equip = worn.Kind }),
        avatar_color = role.Card.Avatarcolor.Select(color => new { part = color.Part, color.R, color.G, color.B }),
        avatar_state = role.Card.Avatarstate.Select(worn => new { state = worn.State, skin_id = worn.SkinId }),
    }));

    Server_QueryRoleInfoByUIDRsp Describe(RoleRecord reader, Client_QueryRoleInfoByUIDReq request)
    {
        var answer = new Server_QueryRoleInfoByUIDRsp { Uid = request.Uid, Context = request.Context, Res = ClientRspStatus.NoUid };
        if (RoleOf(request.Uid) is not { } role)
            return answer;
        answer.Res = ClientRspStatus.Success;
        answer.RoleInfo = Describe(role, reader);
        (answer.Status, answer.StatusTime) = (At(role).StatusOf(role.Card.RoleId), Of(role).Moved);
        return answer;
    }

    Server_QueryUIDByNameRsp Find(RoleRecord reader, Client_QueryUIDByNameReq request) => Find(request.Name.ToStringUtf8()) is { } role
        ? new Server_QueryUIDByNameRsp { Uid = $"{role.Card.RoleId}", Name = request.Name, RoleInfo = Describe(role, reader) }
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
        if (BlockBetween(role, other) is { } refusal)
            return refusal;
        if (applications.ContainsKey(id))
            return ClientRspStatus.AlreadyApply;
        if (applications.Count >= MostApplications || realm.AskTooMany(role, applications.Keys))
            return ClientRspStatus.ApplicationFull;

        // With a clock that is behind it would be too old as soon as that is put right.
        theirs.Applications[id] = Math.Max(Now, At(other).circles.Values.Max(circle => circle.Moved));
        Save(other);
        Tell(other, ServerMessageID.ServerApplicationNotify, new Server_ApplicationNotify
        {
            HisUid = $"{id}", ApplicationID = theirs.Applications[id], Roleinfo = Describe(role, other),
        });
        return ClientRspStatus.Success;
    }

    ClientRspStatus Agree(RoleRecord role, string whom)
    {
        if (RoleOf(whom) is not { } other || !ApplicationsTo(role).ContainsKey(other.Card.RoleId))
            return ClientRspStatus.NoApplication;

        // Who has asked may have changed his mind.
        if (BlockBetween(role, other) is { } refusal)
            return refusal;
        if (FriendsOf(role).Count() >= MostFriendsOf(role))
            return ClientRspStatus.FriendsFullSelf;
        if (FriendsOf(other).Count() >= MostFriendsOf(other))
            return ClientRspStatus.FriendsFullHim;
        Of(role).Applications.Remove(other.Card.RoleId);
        Of(other).Applications.Remove(role.Card.RoleId);
        Of(role).Friends.Add(other.Card.RoleId);
        Of(other).Friends.Add(role.Card.RoleId);
        Save(role, other);
        Tell(other, role, NotifyType.FriendAdd);
        return ClientRspStatus.Success;
    }

    /// <summary>Clients do it after they have agreed, too.</summary>
    ClientRspStatus Refuse(RoleRecord role, string whom)
    {
        if (ulong.TryParse(whom, out ulong other) && Of(role).Applications.Remove(other))
            Save(role);
        return ClientRspStatus.Success;
    }

    /// <summary>The other one may be deleted, and still stand on the list of his friend's client.</summary>
    ClientRspStatus Part(RoleRecord role, string whom)
    {
        if (!ulong.TryParse(whom, out ulong id) || !Of(role).Friends.Remove(id))
            return ClientRspStatus.NotFriend;

        // Should they make up again, neither comes by an invitation from before.
        EndInvitations(one => one == (role.Card.RoleId, id) || one == (id, role.Card.RoleId));
        if (RoleOf(id) is not { } other)
        {
            Save(role);
            return ClientRspStatus.Success;
        }
        Of(other).Friends.Remove(role.Card.RoleId);
        Save(role, other);
        Tell(other, role, NotifyType.FriendDel);
        return ClientRspStatus.Success;
    }

    Server_AddBlockRsp Block(RoleRecord role, Client_AddBlockReq request)
    {
        var answer = new Server_AddBlockRsp { Queryuid = request.Queryuid, Timestamp = Now };
        var mine = Of(role);
        if (RoleOf(request.Queryuid) is not { } other || other == role)
            answer.Res = ClientRspStatus.NoUid;
        else if (BlockedBy(role).Length >= MostBlocked)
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

    /// <summary>Those of them that are still there, and since when.</summary>
    KeyValuePair<ulong, long>[] BlockedBy(RoleRecord role) => [.. Of(role).Blocked.Where(one => RoleOf(one.Key) != null)];

    ClientRspStatus Unblock(RoleRecord role, string whom)
    {
        if (!ulong.TryParse(whom, out ulong other) || !Of(role).Blocked.Remove(other))
            return ClientRspStatus.NotBlock;
        realm.Chat.Block(role.Card.RoleId, other, isBlocked: false);
        Save(role);
        return ClientRspStatus.Success;
    }

    /// <summary>
    /// Those that have not waited for too long, of roles that are still there. The others are kept: the clock may be wrong only now.
    /// </summary>
    Dictionary<ulong, long> ApplicationsTo(RoleRecord role) =>
        Of(role).Applications.Where(one => one.Value >= Now - LongestApplication && RoleOf(one.Key) != null).ToDictionary();

    /// <summary>A friend is asked to come to where the role is. There is no way from one realm into another.</summary>
    Server_InviteFriendRsp Invite(RoleRecord role, Client_InviteFriendReq request)
    {
        var answer = new Server_InviteFriendRsp { Inviteuid = request.Inviteuid, Seq = request.Seq, Res = ClientRspStatus.NotFriend };
        if (RoleOf(request.Inviteuid) is not { } friend || !Of(role).Friends.Contains(friend.Card.RoleId) || At(friend) != this)
            return answer;
        var both = (role.Card.RoleId, friend.Card.RoleId);
        answer.Time = declined.TryGetValue(both, out long since)
            ? Math.Max(0, TimeOfPeace - (long)clock.GetElapsedTime(since).TotalSeconds) : 0;
        answer.Res = answer.Time > 0 ? ClientRspStatus.IsTempBlocked : ClientRspStatus.Success;
        if (answer.Time == 0)
        {
            realm.Invitations.Add(new Invitation(role.Card.RoleId, friend.Card.RoleId)
            {
                Home = new Server_InviteNotify { Uid = $"{role.Card.RoleId}", Inviteuid = $"{friend.Card.RoleId}", Seq = request.Seq },
            });
        }
        return answer;
    }

    /// <summary>The host hears whether the guest comes.</summary>
    ClientRspStatus Reply(RoleRecord role, Client_InviteAck request)
    {
        if (RoleOf(request.Inviteduid) is not { } host
            || realm.Invitations.Take(one => one.Home != null && (one.Host, one.Guest) == (host.Card.RoleId, role.Card.RoleId)).Count == 0)
            return ClientRspStatus.NoUid;
        if (request.Accept)
            expected.Add((host.Card.RoleId, role.Card.RoleId));
        if (request.Block)
            declined[(host.Card.RoleId, role.Card.RoleId)] = clock.GetTimestamp();
        Tell(host, ServerMessageID.ServerInviteAckNotify, new Server_InviteAckNotify
        {
            Uid = request.Inviteduid, Inviteuid = $"{role.Card.RoleId}", Accept = request.Accept, Seq = request.Seq,
            Timestamp = request.Block ? TimeOfPeace : 0,
        });
        return ClientRspStatus.Success;
    }

    ClientRspStatus Like(RoleRecord role, string whom)
    {
        if (RoleOf(whom) is not { } other)
            return ClientRspStatus.NoUid;
        if (other == role)
            return ClientRspStatus.IsSelf;
        if (Of(other).Likes.Add(role.Card.RoleId))
            Save(other);
        return ClientRspStatus.Success;
    }

    /// <summary>
    /// Who have asked for each other because their accounts are the platform's, and were there last. Who asks is one of them from now on.
    /// </summary>
    IEnumerable<ulong> Linked(RoleRecord role)
    {
        if (!Of(role).IsLinked)
        {
            Of(role).IsLinked = true;
            Save(role);
        }
        return Everywhere.SelectMany(friends => friends.circles).Where(one => one.Value.IsLinked)
            .OrderByDescending(one => one.Value.Moved).Select(one => one.Key)
            .Where(other => other != role.Card.RoleId && RoleOf(other) != null).Take(MostLinked);
    }

    /// <summary>As clients read it in their own table.</summary>
    static int MostFriendsOf(RoleRecord role) => role.Card.Level < 20 ? 45 : 50;

    void Tell(RoleRecord whom, RoleRecord about, NotifyType what) => Tell(whom, ServerMessageID.ServerFriendNotify,
        new Server_FriendNotify { ActionUID = $"{about.Card.RoleId}", ActionTimestamp = Now, Type = what, RoleInfo = Describe(about, whom) });

    void Tell(RoleRecord whom, ServerMessageID what, IMessage message) => At(whom).realm.Lobby.Tell(whom.Card.RoleId, what, message);

    IEnumerable<RoleRecord> FriendsOf(RoleRecord role) => Of(role).Friends.Select(RoleOf).OfType<RoleRecord>();

    /// <summary>The services of all realms, this one first.</summary>
    IEnumerable<Friendships> Everywhere => realm.Neighbours.Select(neighbour => neighbour.Friends).Prepend(this);

    RoleRecord? RoleOf(string id) => ulong.TryParse(id, out ulong role) ? RoleOf(role) : null;

    RoleRecord? RoleOf(ulong role) => realm.RealmOf(role)?.Players.Find(role);

    /// <returns>The service of the realm in which the role lives.</returns>
    Friendships At(RoleRecord role) => realm.RealmOf(role.Card.RoleId)?.Friends ?? this;

    Circle Of(RoleRecord role)
    {
        var all = At(role).circles;
        if (!all.TryGetValue(role.Card.RoleId, out var circle))
            all[role.Card.RoleId] = circle = new Circle();
        return circle;
    }

    void Save(params RoleRecord[] roles)
    {
        foreach (var role in roles)
            At(role).unsaved.Add(role.Card.RoleId);
        Keep();
    }

    /// <summary>
    /// Nobody is the friend of somebody who isn't his: all are written, or none. The list of them lies with the lowest number, whose
    /// realm begins first. What the disk refuses is tried again, and goes with what changes next, in whatever realm.
    /// </summary>
    void Keep()
    {
        lock (gate)
        {
            AtomicFiles.Try("Who is whose friend", () =>
            {
                AtomicFiles.Replace(
                [
                    .. from friends in Everywhere
                    from role in friends.unsaved
                    orderby role
                    select friends.files.Write($"{role}", RecordFolder<Circle>.Describe(friends.circles[role])),
                ]);
                foreach (var friends in Everywhere)
                    friends.unsaved.Clear();
            });
        }
    }

    /// <summary>What is kept of a role. Times are in seconds since 1970.</summary>
    sealed class Circle
    {
        public SortedSet<ulong> Friends { get; init; } = [];

        /// <summary>Who wants to be a friend, and since when.</summary>
        public Dictionary<ulong, long> Applications { get; init; } = [];

        public Dictionary<ulong, long> Blocked { get; init; } = [];

        /// <summary>Who likes the role.</summary>
        public HashSet<ulong> Likes { get; init; } = [];

        /// <summary>See <see cref="Linked"/>.</summary>
        public bool IsLinked { get; set; }

        /// <summary>When the role came into the world, or left it.</summary>
        public long Moved { get; set; }

        /// <summary>When it came or left as the first one after a long pause.</summary>
        public long Reopened { get; set; }
    }
}
