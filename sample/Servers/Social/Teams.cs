using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>Who goes together: they see each other on the map, and how each of them fares.</summary>
/// <remarks>Clients are answered 0 for what is done, and not before that is kept; 1 is yes.</remarks>
sealed partial class Teams : Subject
{
    const int Most = 4;
    const int Yes = 1;
    const int LongestName = 40;

    // What a member can ask for.
    const int ToLeave = 1;
    const int ToDisband = 2;
    const int ToStart = 3;

    readonly Room room;
    readonly Vitals vitals;
    readonly Belongings belongings;
    readonly TeamBook book;
    readonly Beat news = new(1);

    public Teams(Room room, Vitals vitals, Belongings belongings)
    {
        (this.room, this.vitals, this.belongings, book) = (room, vitals, belongings, room.Realm.Teams);
        On(ClientMessageID.ClientCreateInstanceTeam, Client_Create_Instance_Team.Parser, Found);
        On(ClientMessageID.ClientInstanceTeamOper, Client_Instance_Team_Oper.Parser, Operate);
        On(ClientMessageID.ClientInstanceTeamTransferMaster, Client_Instance_Team_Transfer_Master.Parser, HandOver);
        On(ClientMessageID.ClientInstanceTeamKickMemberReq, Client_Instance_Team_Kick_Member_Req.Parser, Kick);
        ListenToWishes();
        PrepareJourneys();
    }

    enum Result
    {
        Done,
        NobodyThere,
        HasTeam,
        IsFull,
        NotAllowed,
        NotReady,
        TooMany,
    }

    /// <summary>All of his team who are in the same room, and he.</summary>
    public IEnumerable<Player> MatesOf(Player player)
    {
        lock (book.Gate)
            return book.Of(IdOf(player)) is { } team ? Here(team) : [];
    }

    public override void Enter(Player player)
    {
        lock (book.Gate)
        {
            book.There[IdOf(player)] = player;
            room.Realm.Invitations.Repeat(IdOf(player));
            if (book.Of(IdOf(player)) is not { } team)
            {
                // As another role he may have one.
                player.Send(ServerMessageID.ServerSyncInstanceTeam, new Server_Sync_Instance_Team { Team = new TeamInfo_t() });
                return;
            }
            if (!room.Realm.IsAround(team.Members[0]) && room.Realm.Friends.IsLongGone(team.Members[0]))
                Lead(team, IdOf(player));
            Changed(team);
            TellPresence(player, team, isThere: true);
            TellLines(IdOf(player), team, isIn: true);
            TellWishes(team);
        }
    }

    /// <summary>He is still in the team, wherever he is.</summary>
    public override void Leave(Player player)
    {
        lock (book.Gate)
        {
            if (book.There.GetValueOrDefault(IdOf(player)) != player)
                return;
            book.There.Remove(IdOf(player));
            if (book.Of(IdOf(player)) is not { } team)
                return;
            Tell(team);
            TellPresence(player, team, isThere: false);
        }
    }

    void TellPresence(Player player, Team team, bool isThere) => Tell(team, ServerMessageID.ServerInstanceTeamMemberOnlineNtf,
        new Server_Instance_Team_Member_Online_Ntf { Teamid = team.Id, Memberid = (int)IdOf(player), Online = isThere });

    public override void Live(double seconds)
    {
        if (!news.Comes(seconds))
            return;
        lock (book.Gate)
        {
            // Who was deleted has left.
            foreach (var (team, role) in book.Teams.SelectMany(team => team.Members.Select(role => (team, role)))
                .Where(member => room.Realm.Players.Find(member.role) == null).ToArray())
                Remove(team, role);
            foreach (var team in book.Teams)
            {
                foreach (ulong role in team.Wishes.Keys.Where(role =>
                    room.Realm.Players.Find(role) == null || room.Realm.Chat.IsBlocked(team.Members[0], role)))
                    team.Wishes.Remove(role);
                if (Here(team) is [_, ..] here)
                    TellHowTheyFare(team, here);
            }
        }
    }

    /// <summary>Those who are in the same room see each other on the map; how somebody fares all of the team hear, wherever they are.</summary>
    void TellHowTheyFare(Team team, Player[] here)
    {
        var health = new Server_Instance_Team_Member_Health_Ntf
        {
            Teamid = team.Id,
            MemberHealth =
            {
                here.Select(member => new TeamMemberHealth { Memberid = (int)IdOf(member), Healthpercent = vitals.HealthOf(member) }),
            },
        };
        foreach (var member in here)
        {
            var place = member.PlaceAt(room.Now) * 100;
            var position = new Server_Instance_Team_Member_Position_Ntf
            {
                Roleid = (int)IdOf(member), Position = new position32 { X = (int)place.X, Z = (int)place.Y },
            };
            foreach (var other in here.Where(other => other != member))
                other.Send(ServerMessageID.ServerInstanceTeamMemberPositionNtf, position);
        }
        Tell(team, ServerMessageID.ServerInstanceTeamMemberHealthNtf, health);
    }

    static ulong IdOf(Player player) => player.Role.Card.RoleId;

    void On<T>(ClientMessageID id, MessageParser<T> parser, Action<Player, T> handle)
        where T : IMessage<T> => room.On(id, parser, (player, message) =>
        {
            lock (book.Gate)
                handle(player, message);
        });

    /// <summary>A team for those who are still to come.</summary>
    void Found(Player player, Client_Create_Instance_Team request)
    {
        string name = Lettering.Tidy(request.Name);
        var result = book.Of(IdOf(player)) != null ? Result.HasTeam
            : name.Length > 0 && !WordFilter.MakeName(name, LongestName) || !MayGo(player, request.InstanceType, request.Difficulty) ? Result.NotAllowed
            : Result.Done;
        var team = result != Result.Done ? null : new Team
        {
            Id = NewId(), Name = name, Began = Now, Members = { IdOf(player) }, IsFounded = true, IsOpen = request.PublicType == Yes,
            Dungeon = request.InstanceType, Difficulty = request.Difficulty,
        };
        if (team != null)
            Begin(team);
        player.Send(ServerMessageID.ServerCreateInstanceTeam,
            new Server_Create_Instance_Team { Ret = (int)result, Teamid = team?.Id ?? "" });
    }

    static string NewId() => Guid.NewGuid().ToString("N");

    /// <summary>In milliseconds since 1970.</summary>
    ulong Now => (ulong)(room.Clock * 1000);

    void Begin(Team team)
    {
        ForgetWishesOf(team.Members[0]);
        book.Teams.Add(team);
        Changed(team);
        TellLines(team.Members[0], team, isIn: true);
    }

    void Operate(Player player, Client_Instance_Team_Oper request)
    {
        var team = request.Oper == ToLeave ? book.Of(IdOf(player)) : LedBy(player);
        var result = team == null || request.Oper is not (ToLeave or ToDisband or ToStart) ? Result.NotAllowed
            : request.Oper != ToStart ? Result.Done
            : !MayGo(player, team.Dungeon, team.Difficulty) || team.Dungeon == 0 ? Result.NotAllowed
            : team.Members.Count > MostIn(team.Dungeon) ? Result.TooMany
            : team.Members.Skip(1).Where(room.Realm.IsAround).All(team.Supplies.ContainsKey) ? Result.Done
            : Result.NotReady;
        if (result == Result.Done)
            Do(player, team!, request.Oper);
        player.Send(ServerMessageID.ServerInstanceTeamOper, new Server_Instance_Team_Oper { Ret = (int)result, Oper = request.Oper });
    }

    void Do(Player player, Team team, int what)
    {
        if (what == ToStart)
            SetOut(player, team);
        else if (what == ToDisband)
            End(team);
        else
            Remove(team, IdOf(player));
    }

    static int ResultOf(bool may) => (int)(may ? Result.Done : Result.NotAllowed);

    /// <summary>Only the first of a team decides about the others.</summary>
    /// <returns>The player's team, when he may decide about that member.</returns>
    Team? LedBy(Player player, int member) => LedBy(player) is { } team
        && member != (int)IdOf(player) && team.Members.Contains((ulong)member) ? team : null;

    /// <summary>Another one leads from now on.</summary>
    void HandOver(Player player, Client_Instance_Team_Transfer_Master request)
    {
        var team = LedBy(player, request.Toroleid);
        if (team != null)
        {
            Lead(team, (ulong)request.Toroleid);
            Changed(team);
            Tell(team, ServerMessageID.ServerInstanceTeamTransferMasterNtf, new Server_Instance_Team_Transfer_Master_Ntf
            {
                Teamid = team.Id, Oldmasterid = (int)IdOf(player), Newmasterid = request.Toroleid,
            });
            TellWishes(team);
        }
        player.Send(ServerMessageID.ServerInstanceTeamTransferMaster, new Server_Instance_Team_Transfer_Master
        {
            Ret = ResultOf(team != null), Teamid = request.Teamid, Toroleid = request.Toroleid,
        });
    }

    static void Lead(Team team, ulong role)
    {
        team.Members.Remove(role);
        team.Members.Insert(0, role);
    }

    void Kick(Player player, Client_Instance_Team_Kick_Member_Req request)
    {
        var team = LedBy(player, request.Memberid);
        if (team != null)
        {
            Remove(team, (ulong)request.Memberid);
            Find((ulong)request.Memberid)?.Send(ServerMessageID.ServerInstanceTeamKickMemberNtf,
                new Server_Instance_Team_Kick_Member_Ntf { Teamid = team.Id, Memberid = request.Memberid });
        }
        player.Send(ServerMessageID.ServerInstanceTeamKickMemberRsp, new Server_Instance_Team_Kick_Member_Rsp
        {
            Ret = ResultOf(team != null), Teamid = request.Teamid, Memberid = request.Memberid,
        });
    }

    /// <summary>One alone is no team, unless he has founded it.</summary>
    void Remove(Team team, ulong role)
    {
        team.Members.Remove(role);
        team.Voices = NewId();
        team.Supplies.Remove(role);

        // He would come back by himself, and nobody comes by him.
        room.Realm.Invitations.Take(one => one.TeamId == team.Id && one.Guest == role || one.Team?.Teamid == team.Id && one.Host == role);
        book.Save(); // Before anybody hears of it: he would be among them again when the power fails now.
        TellLines(role, team, isIn: false);
        Tell(team, ServerMessageID.ServerInstanceTeamMemberLeaveNtf,
            new Server_Instance_Team_Member_Leave_Ntf { Teamid = team.Id, Memberid = (int)role });
        if (team.Members.Count <= (team.IsFounded ? 0 : 1))
        {
            End(team);
            return;
        }
        Tell(team);
        foreach (ulong other in team.Members)
            TellChannel(other, TeamBook.Voices, team.Voices, isIn: true);
        TellWishes(team);
    }

    void End(Team team)
    {
        book.Teams.Remove(team);
        book.Save();
        room.Realm.Invitations.Take(one => one.TeamId == team.Id);
        foreach (ulong last in team.Members)
            TellLines(last, team, isIn: false);
        book.ForgetLines(room.Realm.Chat);
        Tell(team, ServerMessageID.ServerSyncInstanceTeam, new Server_Sync_Instance_Team { Team = new TeamInfo_t { Teamid = team.Id } });
    }

    TeamInfo_t Describe(Team team)
    {
        var record = new TeamInfo_t
        {
            Teamid = team.Id, Name = team.Name, Masterid = (int)team.Members[0], Type = team.Dungeon, Difficulty = team.Difficulty,
            IsAutoConsent = team.IsOpen, IsRecruit = team.IsRecruiting, CreateTime = team.Began,
        };
        foreach (ulong role in team.Members)
        {
            if (room.Realm.Players.Find(role) is not { } known)
                continue;
            record.RoleIdList.Add(new TeamMember
            {
                RoleBaseInfo = known.Card, Online = Find(role) != null, Status = team.Supplies.ContainsKey(role) ? Ready : 0,
                SupplyId = { team.Supplies.GetValueOrDefault(role) ?? [] },
            });
        }
        return record;
    }

    void Changed(Team team)
    {
        book.Save();
        Tell(team);
    }

    void Tell(Team team) =>
        Tell(team, ServerMessageID.ServerSyncInstanceTeam, new Server_Sync_Instance_Team { Team = Describe(team) });

    /// <summary>All of its members hear it, in whatever rooms they are.</summary>
    void Tell(Team team, ServerMessageID what, IMessage message)
    {
        foreach (ulong role in team.Members)
            Find(role)?.Send(what, message);
    }

    /// <summary>A team has a channel of its own.</summary>
    void TellLines(ulong role, Team team, bool isIn)
    {
        if (isIn)
            room.Realm.Chat.Join(role, TeamBook.Lines, team.Id);
        else
            room.Realm.Chat.Leave(role, TeamBook.Lines, team.Id);
        TellChannel(role, TeamBook.Lines, team.Id, isIn);
        TellChannel(role, TeamBook.Voices, isIn ? team.Voices : "", isIn);
    }

    void TellChannel(ulong role, uint type, string channel, bool isIn) =>
        Find(role)?.Send(ServerMessageID.ServerChannelInfo, new Server_Channel_Info
        {
            ChannelInfo = new Channel_Info { Ctype = type, Cid = channel }, Operator = isIn ? 0u : 1u,
        });

    /// <summary>Who isn't there just now hears it when he is back.</summary>
    void Answer(ulong role, ServerMessageID what, IMessage message) =>
        room.Realm.Invitations.Answer(role, () => book.Tell(role, what, message));

    Player? Find(ulong role) => book.There.GetValueOrDefault(role);

    Player[] Here(Team team) => [.. room.Players.Where(player => team.Members.Contains(IdOf(player)))];
}
