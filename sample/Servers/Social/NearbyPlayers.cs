/*
 * Answers requests for the list of players in the room, and keeps map icons of friends and team
 * members up to date. When the timer is due, Tick sends each viewer the current positions of his
 * companions and records the pairs in shownCompanions. That set is what later tells Tick and Leave
 * whose icons must be taken away again, so it has to match what clients were sent.
 */
using Tovrin;

namespace Servers;

/// <summary>Lists the players in the room, and shows friends and team members on the map.</summary>
sealed class NearbyPlayers(Room room) : RoomSystem
{
    /// <summary>The type of players' icons on the client's map.</summary>
    const int PlayerIcon = 4;

    const int Priority = 10;

    /// <summary>The friends and team members whom each player currently sees on the map.</summary>
    readonly HashSet<(Player Viewer, Player Companion)> shownCompanions = [];

    readonly IntervalTimer updateTimer = new(interval: 1);

    public override void Start()
    {
        room.On(ClientMessageID.ClientRoomPlayerlistReq, Client_Room_Playerlist_Req.Parser, (player, _) => SendPlayers(player));
    }

    /// <summary>Friends and team members who are in the same room.</summary>
    public IEnumerable<Player> CompanionsOf(Player player) => room.Players.Where(other => AreCompanions(player, other));

    public override void Enter(Player player) => room.Realm.Friends.SendLocation(player.Role);

    public override void Leave(Player player)
    {
        // Copied first, because Hide removes from the set that the query reads.
        foreach (var pair in shownCompanions.Where(pair => pair.Companion == player).ToArray())
            Hide(pair);
        // Pairs in which he is the viewer are dropped without a message to him.
        shownCompanions.RemoveWhere(pair => pair.Viewer == player);
    }

    public override void Tick(double seconds)
    {
        if (!updateTimer.IsDue(seconds))
            return;
        room.ForEach(room.Players, player =>
        {
            var companions = CompanionsOf(player).ToArray();
            shownCompanions.UnionWith(companions.Select(companion => (player, companion)));
            if (companions.Length > 0)
                player.Send(ServerMessageID.ServerNotifyIconAppear, new Server_Notify_Icon_Appear { Icon = { companions.Select(IconOf) } });
        });
        // Runs after the updates and catches ended friendships and teams; a companion who leaves
        // the room is handled by Leave.
        foreach (var pair in shownCompanions.Where(pair => !AreCompanions(pair.Viewer, pair.Companion)).ToArray())
            Hide(pair);
    }

    /// <summary>
    /// A team's members include the player himself, so without the inequality he would be his own
    /// companion.
    /// </summary>
    bool AreCompanions(Player one, Player other) => room.Realm.Friends.AreFriends(one.RoleId, other.RoleId)
        || (one != other && room.Realm.Teams.TeamOf(one.RoleId) is { } team && team.Members.Contains(other.RoleId));

    void Hide((Player Viewer, Player Companion) pair)
    {
        shownCompanions.Remove(pair);
        pair.Viewer.Send(ServerMessageID.ServerNotifyIconDisappear, new Server_Notify_Icon_Disappear { Icon = { IconOf(pair.Companion) } });
    }

    IconInfo IconOf(Player player)
    {
        // Sent in hundredths as whole numbers, with the fraction cut off: 12.345 becomes 1234. The
        // position's Y goes out as the icon's Z.
        var position = player.PositionAt(room.Now) * 100;
        return new IconInfo
        {
            Icontype = PlayerIcon, Id = (int)player.RoleId, Priority = Priority, X = (int)position.X, Z = (int)position.Y,
        };
    }

    void SendPlayers(Player viewer) => viewer.Send(ServerMessageID.ServerRoomPlayerlistRsp, new Server_Room_Playerlist_Rsp
    {
        Playerlist = { room.Players.Select(player => Describe(player.Role.Card)) },
    });

    static Room_player_info Describe(Role_Base_Info card) => new()
    {
        RoleId = card.RoleId,
        Name = card.Name,
        Level = card.Level,
        LifeExperience = card.LifeExperience,
        ModId = card.ModId,
        IconMd5 = card.IconMd5,
    };
}
