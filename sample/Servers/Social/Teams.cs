using Tovrin;

namespace Servers;

/// <summary>Who goes together: they see each other on the map, and how each of them fares.</summary>
/// <remarks>Clients are answered 0 for what is done; 1 is yes, and to leave.</remarks>
sealed partial class Teams : Subject
{
    const int Most = 4;
    const int Yes = 1;
    const int ToLeave = 1;

    /// <summary>As the chat numbers kinds of channels.</summary>
    const uint Lines = 9;

    const double SecondsBetweenNews = 1;

    readonly Room room;
    readonly Bodies bodies;
    readonly List<Team> teams;
    double sinceNews;

    public Teams(Room room, Bodies bodies)
    {
        (this.room, this.bodies) = (room, bodies);
        teams = room.Record.Part<TeamList>("teams").Teams;
        room.On(ClientMessageID.ClientInstanceTeamOper, Client_Instance_Team_Oper.Parser, Operate);
        room.On(ClientMessageID.ClientInstanceTeamTransferMaster, Client_Instance_Team_Transfer_Master.Parser, HandOver);
        room.On(ClientMessageID.ClientInstanceTeamKickMemberReq, Client_Instance_Team_Kick_Member_Req.Parser, Kick);
        ListenToWishes();
    }

    enum Result
    {
        Done,
        NobodyThere,
        HasTeam,
        IsFull,
        NotAllowed,
    }

    /// <summary>All of his team who are in the same room, and he.</summary>
    public IEnumerable<Player> MatesOf(Player player) => Of(IdOf(player)) is { } team ? There(team) : [];

    public override void Enter(Player player)
    {
        if (Of(IdOf(player)) is { } team)
        {
            Tell(team);
            TellLines(IdOf(player), team, isIn: true);
            TellWishes(team);
        }
        else
        {
            // He may come from a room where he has one.
            player.Send(ServerMessageID.ServerSyncInstanceTeam, new Server_Sync_Instance_Team { Team = new TeamInfo_t() });
        }
    }

    /// <summary>He is still in the team, wherever he is.</summary>
    public override void Leave(Player player)
    {
        foreach (var invitation in invited.Keys.Where(invitation => invitation.Role == IdOf(player)).ToArray())
            invited.Remove(invitation);
        if (Of(IdOf(player)) is { } team)
            Tell(team);
    }

    public override void Live(double seconds)
    {
        sinceNews += seconds;
        if (sinceNews < SecondsBetweenNews)
            return;
        sinceNews = 0;
        foreach (var team in teams)
        {
            var there = There(team);
            var health = new Server_Instance_Team_Member_Health_Ntf
            {
                Teamid = team.Id,
                MemberHealth =
                {
                    there.Select(member => new TeamMemberHealth
                    {
                        Memberid = (int)IdOf(member), Healthpercent = bodies.HealthOf(member),
                    }),
                },
            };
            foreach (var member in there)
            {
                var place = member.PlaceAt(room.Now) * 100;
                var position = new Server_Instance_Team_Member_Position_Ntf
                {
                    Roleid = (int)IdOf(member), Position = new position32 { X = (int)place.X, Z = (int)place.Y },
                };
                foreach (var other in there.Where(other => other != member))
                    other.Send(ServerMessageID.ServerInstanceTeamMemberPositionNtf, position);
                member.Send(ServerMessageID.ServerInstanceTeamMemberHealthNtf, health);
            }
        }
    }

    static ulong IdOf(Player player) => player.Role.Card.RoleId;

    void Operate(Player player, Client_Instance_Team_Oper request)
    {
        var team = Of(IdOf(player));
        bool leaves = team != null && request.Oper == ToLeave;
        player.Send(ServerMessageID.ServerInstanceTeamOper,
            new Server_Instance_Team_Oper { Ret = ResultOf(leaves), Oper = request.Oper });
        if (leaves)
            Remove(team!, IdOf(player));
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
        player.Send(ServerMessageID.ServerInstanceTeamTransferMaster, new Server_Instance_Team_Transfer_Master
        {
            Ret = ResultOf(team != null), Teamid = request.Teamid, Toroleid = request.Toroleid,
        });
        if (team == null)
            return;
        team.Members.Remove((ulong)request.Toroleid);
        team.Members.Insert(0, (ulong)request.Toroleid);
        foreach (var member in There(team))
        {
            member.Send(ServerMessageID.ServerInstanceTeamTransferMasterNtf, new Server_Instance_Team_Transfer_Master_Ntf
            {
                Teamid = team.Id, Oldmasterid = (int)IdOf(player), Newmasterid = request.Toroleid,
            });
        }
        Tell(team);
    }

    void Kick(Player player, Client_Instance_Team_Kick_Member_Req request)
    {
        var team = LedBy(player, request.Memberid);
        player.Send(ServerMessageID.ServerInstanceTeamKickMemberRsp, new Server_Instance_Team_Kick_Member_Rsp
        {
            Ret = ResultOf(team != null), Teamid = request.Teamid, Memberid = request.Memberid,
        });
        if (team == null)
            return;
        Find((ulong)request.Memberid)?.Send(ServerMessageID.ServerInstanceTeamKickMemberNtf,
            new Server_Instance_Team_Kick_Member_Ntf { Teamid = team.Id, Memberid = request.Memberid });
        Remove(team, (ulong)request.Memberid);
    }

    /// <summary>One alone is no team.</summary>
    void Remove(Team team, ulong role)
    {
        team.Members.Remove(role);
        TellLines(role, team, isIn: false);
        foreach (var member in There(team))
        {
            member.Send(ServerMessageID.ServerInstanceTeamMemberLeaveNtf,
                new Server_Instance_Team_Member_Leave_Ntf { Teamid = team.Id, Memberid = (int)role });
        }
        if (team.Members.Count > 1)
        {
            Tell(team);
            return;
        }
        teams.Remove(team);
        foreach (var invitation in invited.Where(invitation => invitation.Value == team).ToArray())
            invited.Remove(invitation.Key);
        foreach (ulong last in team.Members)
            TellLines(last, team, isIn: false);
        foreach (var last in There(team))
            last.Send(ServerMessageID.ServerSyncInstanceTeam, new Server_Sync_Instance_Team { Team = new TeamInfo_t { Teamid = team.Id } });
    }

    TeamInfo_t Describe(Team team)
    {
        var record = new TeamInfo_t
        {
            Teamid = team.Id, Masterid = (int)team.Members[0], IsAutoConsent = team.IsOpen, IsRecruit = team.IsRecruiting,
            CreateTime = team.Began,
        };
        foreach (ulong role in team.Members)
        {
            if (room.Realm.Players.Find(role) is { } known)
                record.RoleIdList.Add(new TeamMember { RoleBaseInfo = known.Card, Online = Find(role) != null });
        }
        return record;
    }

    void Tell(Team team)
    {
        var record = Describe(team);
        foreach (var member in There(team))
            member.Send(ServerMessageID.ServerSyncInstanceTeam, new Server_Sync_Instance_Team { Team = record });
    }

    /// <summary>A team has a channel of its own.</summary>
    void TellLines(ulong role, Team team, bool isIn)
    {
        if (isIn)
            room.Realm.Chat.Join(role, Lines, team.Id);
        else
            room.Realm.Chat.Leave(role, Lines, team.Id);
        Find(role)?.Send(ServerMessageID.ServerChannelInfo, new Server_Channel_Info
        {
            ChannelInfo = new Channel_Info { Ctype = Lines, Cid = team.Id }, Operator = isIn ? 0u : 1u,
        });
    }

    Team? Of(ulong role) => teams.Find(team => team.Members.Contains(role));

    Player? Find(ulong role) => room.Players.FirstOrDefault(player => IdOf(player) == role);

    Player[] There(Team team) => [.. room.Players.Where(player => team.Members.Contains(IdOf(player)))];

    sealed class TeamList
    {
        public List<Team> Teams { get; init; } = [];
    }

    sealed class Team
    {
        public required string Id { get; init; }

        /// <summary>Roles; the first one leads.</summary>
        public List<ulong> Members { get; init; } = [];

        /// <summary>In milliseconds since 1970.</summary>
        public ulong Began { get; init; }

        /// <summary>Whoever wants to may join.</summary>
        public bool IsOpen { get; set; }

        /// <summary>It looks for others, until it is full.</summary>
        public bool IsRecruiting { get; set; }

        /// <summary>Who wants to join, and since when; in seconds since 1970.</summary>
        public Dictionary<ulong, long> Wishes { get; init; } = [];
    }
}
