using System.Numerics;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>Serves one room of the world. Players join it, play there and move on to other rooms.</summary>
public sealed class GameServer : MessageServer
{
    const int NoSuchRoom = 1;

    readonly Room room;

    readonly Dictionary<Peer, Player> players = [];

    /// <param name="terrain">The walkable terrain. Without it, the room has no NPCs and animals.</param>
    /// <param name="owner">The character that owns the room; 0 if it is public.</param>
    public GameServer(
        Realm realm, string id, Records<RoomRecord> records, TimeProvider clock, Lazy<Terrain>? terrain = null, ulong owner = 0,
        WorldType type = WorldType.WorldCommon) : base(realm.Database)
    {
        Realm = realm;
        On(ClientMessageID.ClientAuthGameRequest, Client_AuthGameRequest.Parser, Authenticate);
        On(ClientMessageID.ClientTimeDelay, Client_Time_Delay.Parser,
            (peer, request) =>
                peer.Send(ServerMessageID.ServerTimeDelay, new Server_Time_Delay { Timestamp = request.Timestamp }));
        OnPlayer(ClientMessageID.ClientEnterGameNormalReq, Client_Enter_Game_Normal_Req.Parser, EnterGame);
        OnPlayer(ClientMessageID.ClientJoinRoom, Client_Join_Room.Parser, (player, _) => SendRoom(player, isSame: false));
        OnPlayer(ClientMessageID.ClientReadyNtf, Client_Ready_Ntf.Parser, Enter);
        OnPlayer(ClientMessageID.ClientChangeWorldReq, Client_Change_World_Req.Parser, ChangeWorld);
        OnPlayer(ClientMessageID.ClientJoinFriendHome, Client_Join_Friend_Home.Parser, VisitHome);
        OnPlayer(ClientMessageID.ClientLeaveGame, Client_Leave_Game.Parser, LeaveGame);
        room = new Room(this, id, records, clock, terrain, owner, type);
        Repeat(Room.TickInterval, room.Tick);
    }

    public Realm Realm { get; }

    public string RoomId => room.Id;

    /// <summary>Everyone who has joined, including players whose client is still loading the room.</summary>
    internal IReadOnlyCollection<Player> Players => players.Values;

    public string Address => $"127.0.0.1:{Port}";

    /// <summary>See <see cref="Room.IsClosed"/>.</summary>
    public bool IsClosed => room.IsClosed;

    /// <summary>When the room was last used or requested; a timestamp.</summary>
    internal long LastUsed { get; set; }

    /// <summary>Kicks a character from the room, if it is there, and sends the reason to its client.</summary>
    /// <param name="isReconnect">See <see cref="RemovePlayer"/>.</param>
    public void Kick(RoleRecord role, ClientKickOffStatus reason, bool isReconnect = false) => Invoke(() =>
    {
        foreach (var player in players.Values.Where(player => player.Role == role).ToArray())
        {
            RemovePlayer(player, isReconnect);
            player.Peer.Dismiss(ServerMessageID.ServerKickPlayerNtf, new Server_Kick_Player_Ntf { Reason = (int)reason });
        }
    });

    /// <summary>Sends a message to a character's client, if it is in this room.</summary>
    internal void Send(ulong role, ServerMessageID id, IMessage message) =>
        Invoke(() => players.Values.FirstOrDefault(player => player.RoleId == role)?.Send(id, message));

    /// <summary>Handles a message from players. Messages from clients that haven't joined are ignored.</summary>
    internal void OnPlayer<T>(ClientMessageID id, MessageParser<T> parser, Action<Player, T> handle) where T : IMessage<T> =>
        On(id, parser, (peer, message) =>
        {
            if (players.TryGetValue(peer, out var player))
                handle(player, message);
        });

    protected override void OnClosed() => room.ShutDown();

    protected override void OnDisconnected(Peer peer)
    {
        if (!players.TryGetValue(peer, out var player))
            return;
        Realm.GameTokens.Disconnect(player.RoleId);
        RemovePlayer(player, isReconnect: true);
    }

    /// <summary>A character can be in the room only once. A new login replaces its previous connection, which may have died unnoticed.</summary>
    void Authenticate(Peer peer, Client_AuthGameRequest request)
    {
        var role = Realm.Players.Find(request.RoleId);
        bool isAccepted = role?.Room == RoomId && Realm.GameTokens.Accept(request.RoleId, request.Token, isReconnect: true);
        if (isAccepted)
        {
            Kick(role!, ClientKickOffStatus.AnotherLogin, isReconnect: true);
            players.Add(peer, new Player(peer, role!, room));
        }
        peer.Send(ServerMessageID.ServerAuthGameResponse, new Server_AuthGameResponse
        {
            Code = isAccepted ? Server_AuthGameResponse.Types.ResponseCode.Ok : Server_AuthGameResponse.Types.ResponseCode.Fail,
        });
    }

    void EnterGame(Player player, Client_Enter_Game_Normal_Req request)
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

        // New arrivals are at 0, 0. At any other position, the character was here before and continues from there.
        if (player.Role is { X: 0, Z: 0 })
            room.SetUp(player);
        SendPreloadList(player);
    }

    /// <param name="isSame">Whether the client can keep the room that it has loaded and only needs to update it.</param>
    internal void Reenter(Player player, bool isSame)
    {
        if (isSame)
            SendRoom(player, isSame);
        else
            ReloadRoom(player);
    }

    /// <summary>Makes the client load the room again. It stays connected to this server.</summary>
    void ReloadRoom(Player player)
    {
        player.Send(ServerMessageID.ServerChangeWorld, new Server_Change_World { Roomtype = room.Type, Roomid = RoomId, Issame = true });
        SendPreloadList(player);
    }

    /// <summary>Lists what the client should load before it joins the room.</summary>
    void SendPreloadList(Player player) => player.Send(ServerMessageID.ServerPreLoadObjects,
        new Server_PreLoadObjects { Prefabs = { room.Preload().Prepend(CharacterAppearance.Prefab).Distinct() } });

    /// <summary>Sends everything that the client needs to build the room around its player.</summary>
    void SendRoom(Player player, bool isSame)
    {
        room.Prepare(player);
        player.LoadedRoom = (room.Type, room.MapData);
        player.Send(ServerMessageID.ServerEnterRoomRsp, new Server_Enter_Room_Rsp
        {
            Player = new Role { Comm = room.Describe(player) },
            Roomid = RoomId,
            Roomtype = room.Type,
            Masterroleid = (int)room.Owner,
            Mapid = room.MapId,
            TranscriptId = room.DungeonId,
            World = room.MapId == 0 ? room.MapData : null,
            Issame = isSame,
            RoleExtra = new RoleExtra { Diamond = 1 }, // Nothing costs diamonds, but clients log an error without their number.
            CameraRotation = room.CameraRotation,
            StartTime = (int)room.UnixTime,
        });
    }

    void Enter(Player player, Client_Ready_Ntf message)
    {
        // The team moved on to the next room while this client was still loading the previous one.
        if (player.LoadedRoom is { } loaded && loaded.Ground != room.MapData)
        {
            player.Role.SetPosition(default);
            Reenter(player, isSame: loaded.Type == room.Type);
            return;
        }
        room.Enter(player);
        player.Send(ServerMessageID.ServerReadyRsp, new Server_Ready_Rsp());
        Realm.Invitations.SendAnswers(player.RoleId);
    }

    /// <summary>
    /// Homes and dungeons are private. Players get their own, or enter the dungeon of their team's leader if the request contains the
    /// leader's id.
    /// </summary>
    void ChangeWorld(Player player, Client_Change_World_Req request)
    {
        ulong role = player.RoleId;
        bool followsLeader = ulong.TryParse(request.Roomid, out ulong leader) && Realm.Teams.Leads(leader, role)
            && Realm.Players.Find(leader) is { } leaderRole && Dungeons.Find(Dungeons.ChosenBy(leaderRole).Dungeon).People > 1;
        if (request is { Roomtype: WorldType.WorldRoguelikeServer, Personworldinfo: { } choice })
            Dungeons.Choose(player.Role, id: (int)choice.Charpter, level: (int)choice.Mode);
        string? ownRoom = request.Roomtype switch
        {
            WorldType.WorldHome => Realm.HomeOf(role),
            WorldType.WorldRoguelikeServer => Realm.DungeonOf(followsLeader ? leader : role),
            _ => null,
        };
        string destination = ownRoom ?? request.Roomid;
        ChangeRoom(player, ownRoom != null || Realm.IsOpen(destination) ? Realm.Find(destination) : null, destination);
    }

    /// <summary>Players can visit the homes of their friends, and those of NPCs.</summary>
    void VisitHome(Player player, Client_Join_Friend_Home request)
    {
        ulong host = (ulong)request.Roomid;
        string home = request.Isnpc ? Realm.NpcHomeOf(host) : Realm.HomeOf(host);
        var next = request.Isnpc || Realm.IsWelcome(player.RoleId, host) ? Realm.Find(home) : null;
        bool isWelcome = next != null;
        player.Send(ServerMessageID.ServerJoinFriendHomeRsp, new Server_Join_Friend_Home_Rsp { ErrCode = isWelcome ? 0 : NoSuchRoom });
        if (isWelcome)
            ChangeRoom(player, next, home);
    }

    /// <summary>A player who was just going through a house door arrives at the entrance like everybody else.</summary>
    void ChangeRoom(Player player, GameServer? next, string roomId)
    {
        Doors.Reset(player.Role);
        MoveToRoom(player, next, roomId);
    }

    /// <summary>Sends a player to a room. Each room has its own server. If the player is already there, they enter it again.</summary>
    /// <param name="position">The position in the new room. In the valley, players continue where they left it.</param>
    internal void MoveToRoom(Player player, GameServer? next, string roomId, Vector2 position = default)
    {
        if (next == this)
        {
            room.Leave(player);
            room.SetUp(player);
            ReloadRoom(player);
            return;
        }
        var role = player.Role;
        var response = new Server_Change_World { Roomtype = next?.room.Type ?? WorldType.WorldCommon, Roomid = roomId };
        if (next != null)
        {
            room.Leave(player);
            var (leavesValley, entersValley) = (room.Type == WorldType.WorldCommon, next.room.Type == WorldType.WorldCommon);
            if (leavesValley && !entersValley)
                Dungeons.SaveEntrance(role);
            else if (entersValley && !leavesValley)
                position = Dungeons.EntranceOf(role);
            Realm.GameTokens.Revoke(role.Card.RoleId);
            response.Token = Realm.GameTokens.Issue(role.Card.RoleId);
            role.Room = next.RoomId;
            role.SetPosition(position);
            RemovePlayer(player);
            (response.RoleId, response.Url) = (role.Card.RoleId, next.Address);
        }
        else
        {
            response.ErrCode = NoSuchRoom;
        }
        player.Send(ServerMessageID.ServerChangeWorld, response);
    }

    /// <summary>The player returns to the lobby, which issues the token for the next room.</summary>
    void LeaveGame(Player player, Client_Leave_Game request)
    {
        Realm.GameTokens.Revoke(player.RoleId);
        RemovePlayer(player);
        Realm.EndVisit(player.Role);
        player.Send(ServerMessageID.ServerLeaveGame, new Server_Leave_Game { RoleBaseInfo = { player.Role.Card } });
    }

    /// <param name="isReconnect">
    /// Whether the player only lost the connection. They stay in the room's chat channel then, and get the missed messages on return.
    /// </param>
    void RemovePlayer(Player player, bool isReconnect = false)
    {
        players.Remove(player.Peer);
        if (!isReconnect)
            Realm.Chat.Leave(player.RoleId, ChatServer.Near, RoomId);
        try
        {
            room.Leave(player);
        }
        finally
        {
            player.Save();
        }
    }
}
