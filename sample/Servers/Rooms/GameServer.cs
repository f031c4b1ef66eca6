using System.Numerics;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>Has one room of the world: lets roles in, keeps them there and sends them on to other rooms.</summary>
public sealed class GameServer : MessageServer
{
    const int NoSuchRoom = 1;

    readonly Room room;

    readonly Dictionary<Peer, Player> players = [];

    /// <param name="folder">For what becomes of the room.</param>
    /// <param name="land">Where one can walk; without it nobody lives there.</param>
    /// <param name="owner">The role that it belongs to; 0: it is open to all.</param>
    public GameServer(
        Realm realm, string id, string folder, TimeProvider clock, Lazy<Terrain>? land = null, ulong owner = 0,
        WorldType type = WorldType.WorldCommon)
    {
        Realm = realm;
        On(ClientMessageID.ClientAuthGameRequest, Client_AuthGameRequest.Parser, Authenticate);
        On(ClientMessageID.ClientTimeDelay, Client_Time_Delay.Parser,
            (peer, request) =>
                peer.Send(ServerMessageID.ServerTimeDelay, new Server_Time_Delay { Timestamp = request.Timestamp }));
        OnPlayer(ClientMessageID.ClientEnterGameNormalReq, Client_Enter_Game_Normal_Req.Parser, Welcome);
        OnPlayer(ClientMessageID.ClientJoinRoom, Client_Join_Room.Parser, (player, _) => Describe(player, isSame: false));
        OnPlayer(ClientMessageID.ClientReadyNtf, Client_Ready_Ntf.Parser, Enter);
        OnPlayer(ClientMessageID.ClientChangeWorldReq, Client_Change_World_Req.Parser, ChangeWorld);
        OnPlayer(ClientMessageID.ClientJoinFriendHome, Client_Join_Friend_Home.Parser, Visit);
        OnPlayer(ClientMessageID.ClientLeaveGame, Client_Leave_Game.Parser, Leave);
        room = new Room(this, id, folder, clock, land, owner, type);
        Repeat(Room.Beat, room.Live, room.KeepNoted);
    }

    public Realm Realm { get; }

    public string RoomId => room.Id;

    /// <summary>Who has been let in. Some of their clients may still make the room.</summary>
    internal IReadOnlyCollection<Player> Players => players.Values;

    /// <summary>It is the cellar, or the camp in it.</summary>
    bool IsBelow => room.Type is WorldType.WorldRoguelikeServer or WorldType.WorldCamp;

    /// <summary>For clients.</summary>
    public string Address => $"127.0.0.1:{Port}";

    /// <summary>See <see cref="Room.IsClosed"/>.</summary>
    public bool IsClosed => room.IsClosed;

    /// <summary>Nobody is in, and nothing is left to be written down.</summary>
    internal bool IsForsaken => IsEmpty && room.IsKept;

    /// <summary>When somebody was in, or wanted to come; a timestamp.</summary>
    internal long Wanted { get; set; }

    /// <summary>Sends a role out of the room, if it is there, and tells its client why.</summary>
    public void Expel(RoleRecord role, ClientKickOffStatus why) => Expel(role, why, returns: false);

    void Expel(RoleRecord role, ClientKickOffStatus why, bool returns) => Invoke(() =>
    {
        foreach (var player in players.Values.Where(player => player.Role == role).ToArray())
        {
            Forget(player, returns);
            player.Peer.Dismiss(ServerMessageID.ServerKickPlayerNtf, new Server_Kick_Player_Ntf { Reason = (int)why });
        }
    });

    /// <summary>The client of a role, if it is here.</summary>
    internal void Tell(ulong role, ServerMessageID what, IMessage message) =>
        Invoke(() => players.Values.FirstOrDefault(player => player.Role.Card.RoleId == role)?.Send(what, message));

    /// <summary>Messages of those who have not been let in are passed over.</summary>
    internal void OnPlayer<T>(ClientMessageID id, MessageParser<T> parser, Action<Player, T> handle) where T : IMessage<T> =>
        On(id, parser, (peer, message) =>
        {
            if (players.TryGetValue(peer, out var player))
                handle(player, message);
        });

    protected override void Closed() => room.End();

    protected override void Left(Peer peer)
    {
        if (!players.TryGetValue(peer, out var player))
            return;
        Realm.GamePasses.Lose(player.Role.Card.RoleId);
        Forget(player, returns: true);
    }

    /// <summary>A role is in once: its earlier line is dead, even if that hasn't shown yet.</summary>
    void Authenticate(Peer peer, Client_AuthGameRequest request)
    {
        var role = Realm.Players.Find(request.RoleId);
        bool welcome = role?.Room == RoomId && Realm.GamePasses.Accept(request.RoleId, request.Token, returns: true);
        if (welcome)
        {
            Expel(role!, ClientKickOffStatus.AnotherLogin, returns: true);
            players.Add(peer, new Player(peer, role!, room, players.Values));
        }
        peer.Send(ServerMessageID.ServerAuthGameResponse, new Server_AuthGameResponse
        {
            Code = welcome ? Server_AuthGameResponse.Types.ResponseCode.Ok : Server_AuthGameResponse.Types.ResponseCode.Fail,
        });
    }

    void Welcome(Player player, Client_Enter_Game_Normal_Req request)
    {
        player.Send(ServerMessageID.ServerEnterGameNormalRsp, new Server_Enter_Game_Normal_Rsp
        {
            Roomid = RoomId,
            Roomtype = room.Type,
            Reconnect = request.Reconnect,
            PartitionId = Realm.Id,
            ServerId = Realm.Games.ToList().IndexOf(this) + 1,
            Version = "1",
        });

        // Who was there before has a place already.
        if (player.Role is { X: 0, Z: 0 })
            room.Begin();
        Invite(player);
    }

    /// <param name="isSame">The client has loaded such a room, and need only change it.</param>
    internal void Bring(Player player, bool isSame)
    {
        if (isSame)
            Describe(player, isSame);
        else
            Restart(player);
    }

    /// <summary>The client loads the room anew.</summary>
    void Restart(Player player)
    {
        player.Send(ServerMessageID.ServerChangeWorld, new Server_Change_World { Roomtype = room.Type, Roomid = RoomId, Issame = true });
        Invite(player);
    }

    /// <summary>Names what the client had better load before it joins the room.</summary>
    void Invite(Player player) => player.Send(ServerMessageID.ServerPreLoadObjects,
        new Server_PreLoadObjects { Prefabs = { room.Expect().Prepend(Figures.Prefab).Distinct() } });

    /// <summary>Tells a client everything that it needs to build the room around its player.</summary>
    void Describe(Player player, bool isSame)
    {
        room.Prepare(player);
        player.Made = (room.Type, room.Ground);
        player.Send(ServerMessageID.ServerEnterRoomRsp, new Server_Enter_Room_Rsp
        {
            Player = new Role { Comm = room.Describe(player) },
            Roomid = RoomId,
            Roomtype = room.Type,
            Masterroleid = (int)room.Owner,
            Mapid = room.Map,
            World = room.Map == 0 ? room.Ground : null,
            Issame = isSame,
            RoleExtra = new RoleExtra { Diamond = 1 },
            CameraRotation = IsBelow ? 0 : 45,
            StartTime = (int)room.Clock,
        });
    }

    void Enter(Player player, Client_Ready_Ntf notice)
    {
        // Others have led on through the cellar while his client made what they have left.
        if (player.Made is { } made && made.Ground != room.Ground)
        {
            player.Role.Put(default);
            Bring(player, isSame: made.Type == room.Type);
            return;
        }
        room.Enter(player);
        player.Send(ServerMessageID.ServerReadyRsp, new Server_Ready_Rsp());
        Realm.Invitations.TellAnswers(player.Role.Card.RoleId);
    }

    /// <summary>Who asks for a home or the cellar gets his own, or follows the one who leads his team down.</summary>
    void ChangeWorld(Player player, Client_Change_World_Req request)
    {
        ulong role = player.Role.Card.RoleId;
        bool follows = ulong.TryParse(request.Roomid, out ulong leader) && Realm.Teams.Leads(leader, role)
            && Realm.Players.Find(leader) is { } first && Dungeons.Find(Dungeons.ChosenBy(first).Dungeon).People > 1;
        if (request.Roomtype == WorldType.WorldRoguelikeServer)
            Dungeons.Choose(player.Role, (int)(request.Personworldinfo?.Charpter ?? 0), (int)(request.Personworldinfo?.Mode ?? 0));
        string? own = request.Roomtype switch
        {
            WorldType.WorldHome => Realm.HomeOf(role),
            WorldType.WorldRoguelikeServer => Realm.CellarOf(follows ? leader : role),
            _ => null,
        };
        string wanted = own ?? request.Roomid;
        Travel(player, own != null || Realm.IsOpen(wanted) ? Realm.Find(wanted) : null, wanted);
    }

    /// <summary>Friends may come to each other's homes, and everybody to those of the land's people.</summary>
    void Visit(Player player, Client_Join_Friend_Home request)
    {
        ulong host = (ulong)request.Roomid;
        string home = request.Isnpc ? Realm.HostOf(host) : Realm.HomeOf(host);
        var next = request.Isnpc || Realm.IsWelcome(player.Role.Card.RoleId, host) ? Realm.Find(home) : null;
        bool isWelcome = next != null;
        player.Send(ServerMessageID.ServerJoinFriendHomeRsp, new Server_Join_Friend_Home_Rsp { ErrCode = isWelcome ? 0 : NoSuchRoom });
        if (isWelcome)
            Travel(player, next, home);
    }

    /// <summary>Who has turned round on a doorstep comes elsewhere as everybody does.</summary>
    void Travel(Player player, GameServer? next, string wanted)
    {
        Doors.Forget(player.Role);
        Move(player, next, wanted);
    }

    /// <summary>Another room is on another server: that one then expects the role.</summary>
    /// <param name="place">Where he then stands.</param>
    internal void Move(Player player, GameServer? next, string wanted, Vector2 place = default)
    {
        if (next == this)
        {
            room.Leave(player);
            room.Begin();
            Restart(player);
            return;
        }
        var role = player.Role;
        var answer = new Server_Change_World { Roomtype = next?.room.Type ?? WorldType.WorldCommon, Roomid = wanted };
        if (next != null)
        {
            room.Leave(player);
            if (next.IsBelow && !IsBelow)
                Dungeons.Descend(role, room.Type);
            else if (IsBelow && next.room.Type == WorldType.WorldCommon)
                place = Dungeons.Above(role);

            // Before he belongs there: whoever sends him out of that room takes it from him.
            Realm.GamePasses.End(role.Card.RoleId);
            answer.Token = Realm.GamePasses.Issue(role.Card.RoleId);
            role.Room = next.RoomId;
            role.Put(place);
            Forget(player);
            (answer.RoleId, answer.Url) = (role.Card.RoleId, next.Address);
        }
        else
        {
            answer.ErrCode = NoSuchRoom;
        }
        player.Send(ServerMessageID.ServerChangeWorld, answer);
    }

    /// <summary>The way back leads through the lobby.</summary>
    void Leave(Player player, Client_Leave_Game request)
    {
        Realm.GamePasses.End(player.Role.Card.RoleId);
        Forget(player);
        player.Send(ServerMessageID.ServerLeaveGame, new Server_Leave_Game { RoleBaseInfo = { player.Role.Card } });
    }

    /// <param name="returns">He has only lost his line: what is said near him meanwhile he hears when he is back.</param>
    void Forget(Player player, bool returns = false)
    {
        players.Remove(player.Peer);
        if (!returns)
            Realm.Chat.Leave(player.Role.Card.RoleId, ChatServer.Near, RoomId);
        try
        {
            room.Leave(player);
        }
        finally
        {
            player.Save();
            if (!IsClosing)
                room.Keep(); // Else all are written at once in the end, which takes much less time.
        }
    }
}
