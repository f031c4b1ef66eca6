/*
 * Creates, runs and disbands teams, and keeps the members' clients up to date. Each instance
 * serves one room but works on the realm's shared TeamStore, so a team can be spread over several
 * rooms. Start registers the handlers, Enter and Leave record which Player object a character
 * currently has, and Tick finds changes that no request announces. Handlers work out a Result,
 * change the team only if it is Done, and then send the response. The first entry of Members is
 * the leader, so the order of that list matters everywhere. Changes to a team are followed by a
 * save and a message to all its members.
 */
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>Players form teams. Members see each other's health, and their position on the map.</summary>
/// <remarks>In responses, 0 means success. In requests, 1 means yes.</remarks>
sealed partial class Teams(Room room, Vitals vitals, Inventory inventory) : RoomSystem
{
    /// <summary>
    /// Counts only while the team has no existing dungeon chosen; otherwise MaxMembersIn takes the
    /// limit from the dungeon.
    /// </summary>
    const int MaxMembers = 4;
    const int Yes = 1;
    const int MaxNameLength = 40;

    // What a member can request.
    const int ToLeave = 1;
    const int ToDisband = 2;
    const int ToStart = 3;

    // Text ids in the client's tables.
    const int TeamIsInDungeon = 85021;
    const int MemberLeftDungeon = 85022;
    const int LeaderLeftDungeon = 85024;

    /// <summary>
    /// The store belongs to the realm, not to the room, which is how messages reach members in
    /// other rooms.
    /// </summary>
    readonly TeamStore store = room.Realm.Teams;
    readonly IntervalTimer updateTimer = new(interval: 1);

    public override void Start()
    {
        room.On(ClientMessageID.ClientCreateInstanceTeam, Client_Create_Instance_Team.Parser, Create);
        room.On(ClientMessageID.ClientInstanceTeamOper, Client_Instance_Team_Oper.Parser, HandleOperation);
        room.On(ClientMessageID.ClientInstanceTeamTransferMaster, Client_Instance_Team_Transfer_Master.Parser, TransferLeadership);
        room.On(ClientMessageID.ClientInstanceTeamKickMemberReq, Client_Instance_Team_Kick_Member_Req.Parser, Kick);
        RegisterJoining();
        RegisterDungeon();
    }

    /// <summary>
    /// Clients receive these as numbers, so the order must not change. Done has to stay the lowest
    /// as well, because RequestToJoinAny takes the minimum as the best result.
    /// </summary>
    enum Result
    {
        Done,
        NotFound,
        HasTeam,
        IsFull,
        NotAllowed,
        NotReady,
        TooMany,
    }

    public override void Enter(Player player)
    {
        // This must come before SendTeam, which reaches players only through PlayersInRooms. It
        // replaces an entry left from another room.
        store.PlayersInRooms[player.RoleId] = player;
        SendTeam(player);

        // Only now, because some invitations refer to the team.
        room.Realm.Invitations.Resend(player.RoleId);
    }

    /// <summary>Players stay in their team when they leave a room.</summary>
    public override void Leave(Player player)
    {
        // If the player has already entered another room, the entry holds the new Player object
        // and must stay, or the team could no longer reach them.
        if (store.PlayersInRooms.GetValueOrDefault(player.RoleId) == player)
            store.PlayersInRooms.Remove(player.RoleId);
    }

    /// <summary>
    /// Members to remove are collected into an array first, because RemoveMember can disband a team
    /// and so change the list being read.
    /// </summary>
    public override void Tick(double seconds)
    {
        if (!updateTimer.IsDue(seconds))
            return;
        // Remove deleted characters.
        foreach (var (team, role) in store.Teams.SelectMany(team => team.Members.Select(role => (team, role)))
            .Where(member => room.Realm.Players.Find(member.role) == null).ToArray())
            RemoveMember(team, role);
        foreach (var team in store.Teams)
        {
            // Requests also lapse if the leader blocks the applicant after they were made, or if a
            // new leader has already done so.
            foreach (ulong role in team.Wishes.Keys.Where(role =>
                room.Realm.Players.Find(role) == null || room.Realm.Friends.HasBlocked(team.Members[0], role)))
                team.Wishes.Remove(role);
            // Nothing tells the team when a member goes online or offline, so the current list is
            // compared with the one last sent. Send records the new list, so each change is sent
            // once, whichever room notices it first.
            if (!OnlineMembers(team).SequenceEqual(team.ReportedOnline))
                Send(team);
            // Rooms without a member of this team skip it. If a team is split between two rooms,
            // each room reports its own members.
            if (MembersHere(team) is [_, ..] here)
                SendPositionsAndHealth(team, here);
        }
    }

    /// <summary>Members in the same room see each other on the map. The whole team gets everyone's health.</summary>
    void SendPositionsAndHealth(Team team, Player[] here)
    {
        var health = new Server_Instance_Team_Member_Health_Ntf
        {
            Teamid = team.Id,
            MemberHealth =
            {
                here.Select(member => new TeamMemberHealth { Memberid = (int)member.RoleId, Healthpercent = vitals.HealthOf(member) }),
            },
        };
        foreach (var member in here)
        {
            // Positions are sent as whole hundredths, cut off rather than rounded: 12.347 becomes
            // 1234. The second coordinate of the flat position is the client's Z.
            var position = member.PositionAt(room.Now) * 100;
            var message = new Server_Instance_Team_Member_Position_Ntf
            {
                Roleid = (int)member.RoleId, Position = new position32 { X = (int)position.X, Z = (int)position.Y },
            };
            foreach (var other in here.Where(other => other != member))
                other.Send(ServerMessageID.ServerInstanceTeamMemberPositionNtf, message);
        }
        Send(team, ServerMessageID.ServerInstanceTeamMemberHealthNtf, health);
    }

    /// <summary>Sends the player's team to a player who has entered a room, and the player's return to the other members.</summary>
    void SendTeam(Player player)
    {
        if (store.TeamOf(player.RoleId) is not { } team)
        {
            // The client may still show the team of another character.
            player.Send(ServerMessageID.ServerSyncInstanceTeam, new Server_Sync_Instance_Team { Team = new TeamInfo_t() });
            return;
        }
        // This goes to all members, so the others see the new arrival as online.
        SaveAndSend(team);
        UpdateChannels(player.RoleId, team, isMember: true);
        // The requests go to the leader, whoever has just entered. That is how a leader who was
        // between rooms gets those that were missed.
        SendRequests(team);
        ReportSeparation(team);
    }

    /// <summary>Notifies the leader and each member once if only one of them is in the leader's dungeon.</summary>
    void ReportSeparation(Team team)
    {
        string dungeon = Realm.DungeonOf(team.Members[0]);
        // Without the leader in a room there is nothing to compare with. The check runs again when
        // the leader, or any member, enters one.
        if (PlayerOf(team.Members[0]) is not { } leader)
            return;
        bool isLeaderInside = leader.Role.Room == dungeon;
        foreach (var member in team.Members.Skip(1).Select(PlayerOf).OfType<Player>())
        {
            // Read as (member is inside) != (leader is inside). A member outside while the leader
            // is inside gives false != true, so they are apart; if both are outside, false !=
            // false means they aren't.
            bool isApart = member.Role.Room == dungeon != isLeaderInside;
            // Once they are together again the mark is removed, so the next separation is reported
            // anew.
            if (!isApart)
                team.ReportedApart.Remove(member.RoleId);
            // Add returns false for a member who is already marked, which keeps it to one report
            // for each separation.
            if (!isApart || !team.ReportedApart.Add(member.RoleId))
                continue;
            if (isLeaderInside)
            {
                // Only the leader can bring the player back to the dungeon.
                member.ShowMessage(TeamIsInDungeon, leader.Role.Card.Name);
                leader.ShowMessage(MemberLeftDungeon, member.Role.Card.Name);
            }
            else
            {
                member.ShowMessage(LeaderLeftDungeon, leader.Role.Card.Name);
            }
        }
    }

    /// <summary>Creates a team whose only member is the player.</summary>
    void Create(Player player, Client_Create_Instance_Team request)
    {
        // A team may have no name: only a name that isn't empty after tidying has to pass the
        // filter.
        string name = NameRules.Tidy(request.Name);
        var result = store.TeamOf(player.RoleId) != null ? Result.HasTeam
            : name.Length > 0 && !WordFilter.IsValidName(name, MaxNameLength) || !CanEnter(player, request.InstanceType, request.Difficulty)
                ? Result.NotAllowed
            : Result.Done;
        // IsFounded lets the team exist with a single member. A team that comes from an invitation
        // doesn't set it.
        var team = result != Result.Done ? null : new Team
        {
            Id = NewId(), Name = name, Began = Now, Members = { player.RoleId }, IsFounded = true, IsOpen = request.PublicType == Yes,
            Dungeon = request.InstanceType, Difficulty = DifficultyOf(request.Difficulty),
        };
        if (team != null)
            AddTeam(team);
        player.Send(ServerMessageID.ServerCreateInstanceTeam,
            new Server_Create_Instance_Team { Ret = (int)result, Teamid = team?.Id ?? "" });
    }

    /// <summary>
    /// 32 hexadecimal digits without hyphens, used for team ids and for voice channels.
    /// </summary>
    static string NewId() => Guid.NewGuid().ToString("N");

    /// <summary>Milliseconds since 1970.</summary>
    ulong Now => (ulong)(room.UnixTime * 1000);

    /// <summary>
    /// Expects a team with its leader already in Members. Create and AnswerInvitation both call it,
    /// the latter just before the guest joins.
    /// </summary>
    void AddTeam(Team team)
    {
        ulong leader = team.Members[0];

        // A leader who is already in their dungeon can bring the others there, without choosing it again.
        if (team.Dungeon == 0 && PlayerOf(leader) is { } player && player.Role.Room == Realm.DungeonOf(leader))
            (team.Dungeon, team.Difficulty) = Dungeons.ChosenBy(player.Role);
        // The leader has a team now, so requests to other teams and invitations from them must not
        // lead to a second one.
        WithdrawRequestsOf(leader);
        store.Teams.Add(team);
        SaveAndSend(team);
        UpdateChannels(leader, team, isMember: true);
    }

    void HandleOperation(Player player, Client_Instance_Team_Oper request)
    {
        // Any member can leave, but the other operations need the leader. For anyone else team is
        // null, which gives NotAllowed.
        var team = request.Oper == ToLeave ? store.TeamOf(player.RoleId) : TeamLedBy(player);
        // Dungeon 0 is ruled out separately, because CanEnter allows it. Starting is also refused
        // if everybody is already inside. The leader needn't be ready, and members who are offline
        // don't hold up the rest: in a team of four with one offline, two have to be ready.
        var result = team == null || request.Oper is not (ToLeave or ToDisband or ToStart) ? Result.NotAllowed
            : request.Oper != ToStart ? Result.Done
            : !CanEnter(player, team.Dungeon, team.Difficulty) || team.Dungeon == 0 || team.Members.TrueForAll(role => IsInChosenDungeon(team, role))
                ? Result.NotAllowed
            : team.Members.Count > MaxMembersIn(team.Dungeon) ? Result.TooMany
            : team.Members.Skip(1).Where(room.Realm.IsOnline).All(role => IsReady(team, role)) ? Result.Done
            : Result.NotReady;
        if (result == Result.Done)
            Execute(player, team!, request.Oper);
        player.Send(ServerMessageID.ServerInstanceTeamOper, new Server_Instance_Team_Oper { Ret = (int)result, Oper = request.Oper });
    }

    /// <summary>
    /// HandleOperation lets only the three known codes through, so the last branch is always
    /// leaving.
    /// </summary>
    void Execute(Player player, Team team, int action)
    {
        if (action == ToStart)
            EnterDungeon(player, team);
        else if (action == ToDisband)
            Disband(team);
        else
            RemoveMember(team, player.RoleId);
    }

    /// <summary>
    /// For requests that are either done or refused: 0 or 4.
    /// </summary>
    static int ResultOf(bool isAllowed) => (int)(isAllowed ? Result.Done : Result.NotAllowed);

    /// <summary>Only the leader can decide about other members.</summary>
    /// <returns>The player's team, if the player can decide about that member.</returns>
    Team? TeamLedBy(Player player, int member) => TeamLedBy(player) is { } team
        && member != (int)player.RoleId && team.Members.Contains((ulong)member) ? team : null;

    /// <summary>Makes another member the leader.</summary>
    void TransferLeadership(Player player, Client_Instance_Team_Transfer_Master request)
    {
        // Null if the player isn't a leader, names themselves, or names someone outside the team.
        var team = TeamLedBy(player, request.Toroleid);
        if (team != null)
        {
            // The others keep their order behind the new leader: if A hands over to C, A, B, C
            // becomes C, A, B.
            team.Members.Remove((ulong)request.Toroleid);
            team.Members.Insert(0, (ulong)request.Toroleid);
            SaveAndSend(team);
            // The pending requests now have to go to the new leader.
            SendRequests(team);
        }
        player.Send(ServerMessageID.ServerInstanceTeamTransferMaster, new Server_Instance_Team_Transfer_Master
        {
            Ret = ResultOf(team != null), Teamid = request.Teamid, Toroleid = request.Toroleid,
        });
    }

    void Kick(Player player, Client_Instance_Team_Kick_Member_Req request)
    {
        var team = TeamLedBy(player, request.Memberid);
        if (team != null)
        {
            RemoveMember(team, (ulong)request.Memberid);
            // The former member is no longer in Members, so messages to the team don't reach them
            // and this one is sent directly.
            PlayerOf((ulong)request.Memberid)?.Send(ServerMessageID.ServerInstanceTeamKickMemberNtf,
                new Server_Instance_Team_Kick_Member_Ntf { Teamid = team.Id, Memberid = request.Memberid });
        }
        player.Send(ServerMessageID.ServerInstanceTeamKickMemberRsp, new Server_Instance_Team_Kick_Member_Rsp
        {
            Ret = ResultOf(team != null), Teamid = request.Teamid, Memberid = request.Memberid,
        });
    }

    /// <summary>A team with only one remaining member is disbanded, unless a player has created it alone.</summary>
    void RemoveMember(Team team, ulong role)
    {
        team.Members.Remove(role);
        // The former member knows the old voice channel, so the rest move to a new one. They are
        // told below, unless the team is disbanded.
        team.Voices = NewId();
        // Supplies mark a member as ready, so leftover ones would make a player who comes back
        // count as ready at once.
        team.Supplies.Remove(role);

        // Invitations to the former member, and from them, must not count any more.
        room.Realm.Invitations.Take(invitation => invitation.Team?.Teamid == team.Id && (invitation.Guest == role || invitation.Host == role));
        store.Save();
        UpdateChannels(role, team, isMember: false);
        Send(team, ServerMessageID.ServerInstanceTeamMemberLeaveNtf,
            new Server_Instance_Team_Member_Leave_Ntf { Teamid = team.Id, Memberid = (int)role });
        // A team of two that began with an invitation ends when one leaves (1 <= 1). A founded
        // team goes on with one member and ends at 0.
        if (team.Members.Count <= (team.IsFounded ? 0 : 1))
        {
            Disband(team);
            return;
        }
        // Only after the check above, because Describe reads Members[0] and would fail on an empty
        // team.
        Send(team);
        foreach (ulong other in team.Members)
            SendChannel(other, TeamStore.VoiceChannel, team.Voices, isMember: true);
        // If the leader was the one who left, the next member in line leads now and needs the
        // requests.
        SendRequests(team);
    }

    void Disband(Team team)
    {
        store.Teams.Remove(team);
        store.Save();
        // An open invitation would otherwise revive the team, since AnswerInvitation builds a new
        // one when the id isn't found.
        room.Realm.Invitations.Take(invitation => invitation.Team?.Teamid == team.Id);
        foreach (ulong member in team.Members)
            UpdateChannels(member, team, isMember: false);
        // Members is still filled, so everyone gets this. The record carries the id but no
        // members.
        Send(team, ServerMessageID.ServerSyncInstanceTeam, new Server_Sync_Instance_Team { Team = new TeamInfo_t { Teamid = team.Id } });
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
            // Deleted characters are passed over until Tick removes them from the team.
            if (room.Realm.Players.Find(role) is not { } character)
                continue;
            record.RoleIdList.Add(new TeamMember
            {
                RoleBaseInfo = character.Card, Online = room.Realm.IsOnline(role), Status = StatusOf(team, role),
                SupplyId = { team.Supplies.GetValueOrDefault(role) ?? [] },
            });
        }
        return record;
    }

    void SaveAndSend(Team team)
    {
        store.Save();
        Send(team);
    }

    void Send(Team team)
    {
        // Tick compares against this list, so it has to be recorded whenever the team is sent.
        team.ReportedOnline = OnlineMembers(team);
        Send(team, ServerMessageID.ServerSyncInstanceTeam, new Server_Sync_Instance_Team { Team = Describe(team) });
    }

    ulong[] OnlineMembers(Team team) => [.. team.Members.Where(room.Realm.IsOnline)];

    /// <summary>Sends a message to all members, in whatever rooms they are.</summary>
    void Send(Team team, ServerMessageID id, IMessage message)
    {
        // Members who are in no room are skipped and nothing is kept for them; SendTeam gives them
        // the current team when they enter one. Use Answer for messages that must wait.
        foreach (ulong role in team.Members)
            PlayerOf(role)?.Send(id, message);
    }

    /// <summary>Each team has a text channel and a voice channel.</summary>
    void UpdateChannels(ulong role, Team team, bool isMember)
    {
        // The server's chat tracks only the text channel here. For voice, the client is just told
        // which channel to use.
        if (isMember)
            room.Realm.Chat.Join(role, TeamStore.TextChannel, team.Id);
        else
            room.Realm.Chat.Leave(role, TeamStore.TextChannel, team.Id);
        SendChannel(role, TeamStore.TextChannel, team.Id, isMember);
        SendChannel(role, TeamStore.VoiceChannel, isMember ? team.Voices : "", isMember);
    }

    /// <summary>The operator is 0 to join the channel, 1 to leave it.</summary>
    void SendChannel(ulong role, uint type, string channel, bool isMember) =>
        PlayerOf(role)?.Send(ServerMessageID.ServerChannelInfo, new Server_Channel_Info
        {
            ChannelInfo = new Channel_Info { Ctype = type, Cid = channel }, Operator = isMember ? 0u : 1u,
        });

    /// <summary>A player who is between two rooms gets the answer on arrival.</summary>
    void Answer(ulong role, ServerMessageID id, IMessage message) =>
        room.Realm.Invitations.AddAnswer(role, () => store.Send(role, id, message));

    /// <summary>
    /// Null for characters who are offline or between two rooms.
    /// </summary>
    Player? PlayerOf(ulong role) => store.PlayersInRooms.GetValueOrDefault(role);

    /// <summary>
    /// Covers this room only, while PlayerOf finds members in any room.
    /// </summary>
    Player[] MembersHere(Team team) => [.. room.Players.Where(player => team.Members.Contains(player.RoleId))];
}
