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
        if (PartyOf(player) is not { } party)
            return;
        Remove(party, player);
        NotifyTeam(player, isSearching: false);
    }

    /// <summary>Removes players who haven't confirmed in time.</summary>
    public override void Tick(double seconds) => room.ForEach(parties.Where(party => party.Until < room.Now).ToArray(), party =>
    {
        Player[] late = [.. party.Members.Except(party.Ready)];
        Remove(party, late);
        foreach (var player in late)
            SendStatus(player, NotSearching);
    });

    Party? PartyOf(Player player) => parties.Find(party => party.Members.Contains(player));

    void Join(Player player, Client_Match_Start_Req request)
    {
        if (PartyOf(player) is { } previous)
            Remove(previous, player);
        var (dungeon, level, size) = (request.Roomtype, request.Difficulty, request.PeoplePattern);
        if (size < 2 || !Dungeons.IsOpenTo(player.Role, dungeon, level) || size > Dungeons.Find(dungeon).People)
        {
            SendStatus(player, NotSearching);
            return;
        }
        var party = parties.Find(party => IsOpen(party, dungeon, level, size) && CanJoin(player, party));
        if (party == null)
            parties.Add(party = new Party(dungeon, level, size));
        party.Members.Add(player);
        if (party.Members.Count < party.Size)
            SendStatus(player, Waiting);
        else
            RequestConfirmation(party);
    }

    /// <summary>Whether the group is incomplete and has made the same choices.</summary>
    static bool IsOpen(Party party, int dungeon, int level, int size) =>
        party.Until == null && (party.Dungeon, party.Level, party.Size) == (dungeon, level, size);

    /// <summary>Separates players if one has blocked the other. Nobody can stay in the dungeon of somebody who has blocked them.</summary>
    bool CanJoin(Player player, Party party) => party.Members.TrueForAll(member =>
        !room.Realm.Friends.HasBlocked(player.RoleId, member.RoleId)
        && !room.Realm.Friends.HasBlocked(member.RoleId, player.RoleId));

    void RequestConfirmation(Party party)
    {
        party.Until = room.Now + ConfirmationTime;
        party.Members.ForEach(member => SendStatus(member, MustConfirm, ConfirmationTime));
    }

    void Cancel(Player player)
    {
        if (PartyOf(player) is not { } party)
            return;
        Remove(party, player);
        SendStatus(player, NotSearching);
    }

    /// <summary>Removes players from their group. If possible, waiting players from other groups take the free places.</summary>
    void Remove(Party party, params Player[] players)
    {
        party.Members.RemoveAll(players.Contains);
        party.Ready.Clear();
        party.Until = null;
        while (party.Members.Count > 0 && party.Members.Count < party.Size && FindReplacement(party) is { } next)
        {
            PartyOf(next)!.Members.Remove(next);
            party.Members.Add(next);
        }
        parties.RemoveAll(static party => party.Members.Count == 0);
        if (party.Members.Count == party.Size)
            RequestConfirmation(party);
        else
            party.Members.ForEach(member => SendStatus(member, Waiting));
    }

    Player? FindReplacement(Party party) => parties.Where(other => other != party && IsOpen(other, party.Dungeon, party.Level, party.Size))
        .SelectMany(static other => other.Members).FirstOrDefault(other => CanJoin(other, party));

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
