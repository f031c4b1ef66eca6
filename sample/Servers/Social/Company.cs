/*
 * Answers requests for the list of players in a room and keeps the icons of friends on each
 * other's maps current. Live sends the positions of friends who are present and remembers in the
 * shown set whose icon is on whose map. That set lets Live and Leave take back icons when a
 * friendship ends or a friend goes away.
 */
using Tovrin;

namespace Servers;

/// <summary>Players may ask who else is in the room, and see on the map where their friends are.</summary>
sealed class Company : Subject
{
    /// <summary>As clients number the signs of players on the map.</summary>
    const int Somebody = 4;

    const int Priority = 10;
    readonly Room room;

    /// <summary>Who is on whose map.</summary>
    readonly HashSet<(Player Looks, Player Friend)> shown = [];

    readonly Beat news = new(1);

    public Company(Room room)
    {
        this.room = room;
        room.On(ClientMessageID.ClientRoomPlayerlistReq, Client_Room_Playerlist_Req.Parser, (player, _) => Tell(player));
    }

    /// <summary>Those who are in the same room.</summary>
    public IEnumerable<Player> FriendsOf(Player player) => room.Players.Where(other => AreFriends(player, other));

    public override void Enter(Player player) => room.Realm.Friends.Follow(player.Role);

    /// <summary>
    /// Takes the player's icon off the maps of others. The pairs in which the player was the one
    /// looking are just forgotten, without a message.
    /// </summary>
    public override void Leave(Player player)
    {
        // The array is a snapshot, because Hide removes pairs from the set that is being searched.
        foreach (var pair in shown.Where(pair => pair.Friend == player).ToArray())
            Hide(pair);
        shown.RemoveWhere(pair => pair.Looks == player);
    }

    public override void Live(double seconds)
    {
        if (!news.Comes(seconds))
            return;
        room.Each(room.Players, player =>
        {
            var friends = FriendsOf(player).ToArray();
            // The set ignores pairs that it already has, so adding the same friends on each beat
            // is harmless.
            shown.UnionWith(friends.Select(friend => (player, friend)));
            // Icons are sent again even if they are shown already, since friends may have moved.
            if (friends.Length > 0)
                player.Send(ServerMessageID.ServerNotifyIconAppear, new Server_Notify_Icon_Appear { Icon = { friends.Select(Place) } });
        });
        foreach (var pair in shown.Where(pair => !AreFriends(pair.Looks, pair.Friend)).ToArray())
            Hide(pair);
    }

    bool AreFriends(Player one, Player other) => room.Realm.Friends.AreFriends(one.Role.Card.RoleId, other.Role.Card.RoleId);

    void Hide((Player Looks, Player Friend) pair)
    {
        shown.Remove(pair);
        pair.Looks.Send(ServerMessageID.ServerNotifyIconDisappear, new Server_Notify_Icon_Disappear { Icon = { Place(pair.Friend) } });
    }

    IconInfo Place(Player player)
    {
        // Clients get whole hundredths of a unit: 3.456 becomes 345, because the cast drops the
        // rest.
        var place = player.PlaceAt(room.Now) * 100;
        return new IconInfo
        {
            Icontype = Somebody, Id = (int)player.Role.Card.RoleId, Priority = Priority, X = (int)place.X, Z = (int)place.Y,
        };
    }

    void Tell(Player asking) => asking.Send(ServerMessageID.ServerRoomPlayerlistRsp, new Server_Room_Playerlist_Rsp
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
