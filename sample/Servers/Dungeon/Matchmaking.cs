using Tovrin;

namespace Servers;

/// <summary>
/// Finds teammates for the dungeon. Players wait for others who have chosen the same dungeon, difficulty and team size. When a group is
/// complete and everyone in it has confirmed, they enter the dungeon of the player who has waited longest.
/// </summary>
sealed class Matchmaking(Room room) : RoomSystem
{
    /// <summary>How many seconds players have to confirm.</summary>
    const int ConfirmationTime = 20;

    // The states that clients show.
    const int NotSearching = 0;
    const int Waiting = 1;
    const int MustConfirm = 2;

    /// <summary>The client's value for a confirmation.</summary>
    const int Ready = 1;

    readonly List<Party> parties = [];

    public override void Start()
    {
        room.On(ClientMessageID.ClientMatchStartReq, Client_Match_Start_Req.Parser, Join);
        room.On(ClientMessageID.ClientMatchCancelReq, Client_Match_Cancel_Req.Parser, (player, _) => Cancel(player));
        room.On(ClientMessageID.ClientMatchEnterReq, Client_Match_Enter_Req.Parser, (player, request) =>
        {
            if (request.Ret != Ready)
                Cancel(player);
            else if (PartyOf(player) is { Until: not null } party && party.Ready.Add(player) && party.Ready.Count == party.Size)
                EnterDungeon(party);
        });
    }

    public override void Leave(Player player)
    {
        if (Remove(player))
            NotifyTeam(player, isSearching: false);
    }

    /// <summary>Removes players who haven't confirmed in time.</summary>
    public override void Tick(double seconds)
    {
        room.ForEach(parties.Where(party => party.Until < room.Now).SelectMany(static party => party.Members.Except(party.Ready)).ToArray(), Cancel);
    }

    Party? PartyOf(Player player) => parties.Find(party => party.Members.Contains(player));

    void Join(Player player, Client_Match_Start_Req request)
    {
        Remove(player);
        var (dungeon, level, size) = (request.Roomtype, request.Difficulty, request.PeoplePattern);
        if (size < 2 || !Dungeons.IsOpenTo(player.Role, dungeon, level) || size > Dungeons.Find(dungeon).People)
        {
            SendStatus(player, NotSearching);
            return;
        }
        var party = parties.Find(party => IsOpen(party, dungeon, level, size) && CanJoin(player, party));
        if (party == null)
            parties.Add(party = new Party(dungeon, level, size));
        Add(party, player);
    }

    /// <summary>Whether the group is incomplete and has made the same choices.</summary>
    static bool IsOpen(Party party, int dungeon, int level, int size) =>
        party.Until == null && (party.Dungeon, party.Level, party.Size) == (dungeon, level, size);

    /// <summary>Separates players if one has blocked the other. Nobody can stay in the dungeon of somebody who has blocked them.</summary>
    bool CanJoin(Player player, Party party) => party.Members.TrueForAll(member =>
        !room.Realm.Friends.HasBlocked(player.RoleId, member.RoleId)
        && !room.Realm.Friends.HasBlocked(member.RoleId, player.RoleId));

    void Add(Party party, Player player)
    {
        party.Members.Add(player);
        if (party.Members.Count < party.Size)
        {
            SendStatus(player, Waiting);
            return;
        }
        party.Until = room.Now + ConfirmationTime;
        party.Members.ForEach(member => SendStatus(member, MustConfirm, ConfirmationTime));
    }

    void Cancel(Player player)
    {
        if (Remove(player))
            SendStatus(player, NotSearching);
    }

    /// <summary>Removes a player from their group. If possible, a waiting player from another group takes the free place.</summary>
    bool Remove(Player player)
    {
        if (PartyOf(player) is not { } party)
            return false;
        party.Members.Remove(player);
        party.Ready.Clear();
        party.Until = null;
        var next = party.Members.Count == 0 ? null : parties
            .Where(other => other != party && IsOpen(other, party.Dungeon, party.Level, party.Size))
            .SelectMany(static other => other.Members).FirstOrDefault(other => CanJoin(other, party));
        if (next != null)
        {
            PartyOf(next)!.Members.Remove(next);
            Add(party, next);
        }
        else
        {
            party.Members.ForEach(member => SendStatus(member, Waiting));
        }
        parties.RemoveAll(static party => party.Members.Count == 0);
        return true;
    }

    void EnterDungeon(Party party)
    {
        parties.Remove(party);
        party.Members.ForEach(member => SendStatus(member, NotSearching));
        var host = party.Members[0].Role;
        Dungeons.Choose(host, party.Dungeon, party.Level);
        foreach (var member in party.Members)
            room.MoveToRoom(member, Realm.DungeonOf(host.Card.RoleId), position: default);
    }

    void SendStatus(Player player, int status, int seconds = 0)
    {
        player.Send(ServerMessageID.ServerMatchNtf, new Server_Match_Ntf { Status = status, Time = seconds });
        NotifyTeam(player, isSearching: status != NotSearching);
    }

    /// <summary>Notifies the player's team whether the player is looking for others.</summary>
    void NotifyTeam(Player player, bool isSearching)
    {
        var teams = room.Realm.Teams;
        if (teams.TeamOf(player.RoleId) is not { } team)
            return;
        var message = new Server_Instance_Team_Is_Match_Ntf { Teamid = team.Id, IsMatch = isSearching };
        foreach (var member in team.Members.Select(role => teams.PlayersInRooms.GetValueOrDefault(role)))
            member?.Send(ServerMessageID.ServerInstanceTeamIsMatchNtf, message);
    }

    /// <summary>Players who want to enter a dungeon together.</summary>
    sealed record Party(int Dungeon, int Level, int Size)
    {
        public List<Player> Members { get; } = [];

        public HashSet<Player> Ready { get; } = [];

        /// <summary>When the time to confirm ends; null while the group is incomplete.</summary>
        public double? Until { get; set; }
    }
}
