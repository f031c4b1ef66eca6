using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>Has one room of the world: lets roles in, keeps them there and sends them on to other rooms.</summary>
public sealed class GameServer : MessageServer
{
    readonly Realm realm;
    readonly Room room;
    RoomLife? life;

    /// <summary>Who has been let in, and not necessarily entered the room yet.</summary>
    readonly Dictionary<Peer, RoleRecord> roles = [];

    public GameServer(Realm realm, string room)
    {
        this.realm = realm;
        this.room = new Room(room);
        On(ClientMessageID.ClientAuthGameRequest, Client_AuthGameRequest.Parser, Authenticate);
        On(ClientMessageID.ClientTimeDelay, Client_Time_Delay.Parser,
            (peer, request) =>
                peer.Send(ServerMessageID.ServerTimeDelay, new Server_Time_Delay { Timestamp = request.Timestamp }));
        OnRole(ClientMessageID.ClientEnterGameNormalReq, Client_Enter_Game_Normal_Req.Parser, Enter);
        OnRole(ClientMessageID.ClientJoinRoom, Client_Join_Room.Parser,
            (peer, role, _) => peer.Send(ServerMessageID.ServerEnterRoomRsp, this.room.Describe(role)));
        OnRole(ClientMessageID.ClientReadyNtf, Client_Ready_Ntf.Parser, (peer, role, _) =>
        {
            life?.Enter(peer, role);
            peer.Send(ServerMessageID.ServerReadyRsp, new Server_Ready_Rsp());
            this.room.Add(peer, role);
        });
        OnRole(ClientMessageID.ClientRoleMove, Client_Role_Move.Parser, Move);
        OnRole(ClientMessageID.ClientChangeWorldReq, Client_Change_World_Req.Parser, ChangeWorld);
        OnRole(ClientMessageID.ClientLeaveGame, Client_Leave_Game.Parser, Leave);
    }

    public string RoomId => room.Id;

    /// <summary>For clients.</summary>
    public string Address => $"127.0.0.1:{Port}";

    /// <summary>From now on, time passes in the room and creatures live there.</summary>
    internal void Enliven(RoomLife roomLife)
    {
        life = roomLife;
        Repeat(RoomLife.Beat, life.Live);
    }

    protected override void Left(Peer peer)
    {
        if (roles.TryGetValue(peer, out var role))
            realm.GamePasses.Lose(role.Card.RoleId);
        Forget(peer);
    }

    /// <summary>Messages of those who have not been let in are passed over.</summary>
    void OnRole<T>(ClientMessageID id, MessageParser<T> parser, Action<Peer, RoleRecord, T> handle) where T : IMessage<T> =>
        On(id, parser, (peer, message) =>
        {
            if (roles.TryGetValue(peer, out var role))
                handle(peer, role, message);
        });

    /// <summary>A role is in once: its earlier line is dead, even if that hasn't shown yet.</summary>
    void Authenticate(Peer peer, Client_AuthGameRequest request)
    {
        var role = realm.Players.Find(request.RoleId);
        bool welcome = role?.Room == RoomId && realm.GamePasses.Accept(request.RoleId, request.Token, returns: true);
        if (welcome)
        {
            foreach (var other in roles.Where(other => other.Value == role).Select(other => other.Key).ToArray())
            {
                Forget(other);
                other.Drop();
            }
            roles.Add(peer, role!);
        }
        peer.Send(ServerMessageID.ServerAuthGameResponse, new Server_AuthGameResponse
        {
            Code = welcome ? Server_AuthGameResponse.Types.ResponseCode.Ok : Server_AuthGameResponse.Types.ResponseCode.Fail,
        });
    }

    void Enter(Peer peer, RoleRecord role, Client_Enter_Game_Normal_Req request)
    {
        peer.Send(ServerMessageID.ServerEnterGameNormalRsp, new Server_Enter_Game_Normal_Rsp
        {
            Roomid = RoomId,
            Roomtype = WorldType.WorldCommon,
            Reconnect = request.Reconnect,
            PartitionId = realm.Id,
            ServerId = realm.Games.ToList().IndexOf(this) + 1,
            Version = "1",
        });
        Invite(peer);
    }

    /// <summary>Names what the client had better load before it joins the room.</summary>
    void Invite(Peer peer)
    {
        var wanted = new Server_PreLoadObjects { Prefabs = { Room.PlayerPrefab } };
        if (life != null)
        {
            life.Expect();
            wanted.Prefabs.AddRange(Inhabitants.Prefabs);
        }
        peer.Send(ServerMessageID.ServerPreLoadObjects, wanted);
    }

    /// <summary>Where somebody has come to rest is kept at once: the server might not end in order.</summary>
    void Move(Peer peer, RoleRecord role, Client_Role_Move move)
    {
        room.Move(peer, role, move);
        life?.Move(peer, move);
        if (move.IsIdle)
            realm.Players.Save(role);
    }

    /// <summary>Another room is on another server: that one then expects the role.</summary>
    void ChangeWorld(Peer peer, RoleRecord role, Client_Change_World_Req request)
    {
        const int NoSuchRoom = 1;
        var answer = new Server_Change_World { Roomtype = WorldType.WorldCommon, Roomid = request.Roomid };
        if (request.Roomid == RoomId)
        {
            Vacate(peer);
            answer.Issame = true;
        }
        else if (realm.Find(request.Roomid) is { } next)
        {
            (role.Room, role.X, role.Z) = (next.RoomId, 0, 0);
            Forget(peer);
            (answer.RoleId, answer.Url) = (role.Card.RoleId, next.Address);
            answer.Token = realm.GamePasses.Issue(role.Card.RoleId);
        }
        else
        {
            answer.ErrCode = NoSuchRoom;
        }
        peer.Send(ServerMessageID.ServerChangeWorld, answer);
        if (answer.Issame)
            Invite(peer);
    }

    /// <summary>The way back leads through the lobby.</summary>
    void Leave(Peer peer, RoleRecord role, Client_Leave_Game request)
    {
        realm.GamePasses.End(role.Card.RoleId);
        Forget(peer);
        peer.Send(ServerMessageID.ServerLeaveGame, new Server_Leave_Game { RoleBaseInfo = { role.Card } });
    }

    void Forget(Peer peer)
    {
        try
        {
            if (roles.Remove(peer, out var role))
                realm.Players.Save(role);
        }
        finally
        {
            Vacate(peer);
        }
    }

    void Vacate(Peer peer)
    {
        room.Remove(peer);
        life?.Leave(peer);
    }
}
