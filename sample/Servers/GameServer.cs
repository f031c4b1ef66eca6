using Tovrin;

namespace Servers;

/// <summary>Where the world is: lets roles in, puts them into a room and keeps them there.</summary>
public sealed class GameServer : MessageServer
{
    readonly PlayerBook players;
    readonly Room room = new("r1");

    /// <summary>Who has been let in, and not necessarily entered the room yet.</summary>
    readonly Dictionary<Peer, RoleRecord> roles = [];

    public GameServer(PlayerBook players)
    {
        this.players = players;
        On(ClientMessageID.ClientAuthGameRequest, Client_AuthGameRequest.Parser, Authenticate);
        On(ClientMessageID.ClientTimeDelay, Client_Time_Delay.Parser,
            (peer, request) => peer.Send(ServerMessageID.ServerTimeDelay, new Server_Time_Delay { Timestamp = request.Timestamp }));
        OnRole(ClientMessageID.ClientEnterGameNormalReq, Client_Enter_Game_Normal_Req.Parser, Enter);
        OnRole(ClientMessageID.ClientJoinRoom, Client_Join_Room.Parser,
            (peer, role, _) => peer.Send(ServerMessageID.ServerEnterRoomRsp, room.Describe(role)));
        OnRole(ClientMessageID.ClientReadyNtf, Client_Ready_Ntf.Parser, (peer, role, _) =>
        {
            peer.Send(ServerMessageID.ServerReadyRsp, new Server_Ready_Rsp());
            room.Add(peer, role);
        });
        OnRole(ClientMessageID.ClientRoleMove, Client_Role_Move.Parser, (peer, role, move) => room.Move(peer, role, move));
        OnRole(ClientMessageID.ClientLeaveGame, Client_Leave_Game.Parser, Leave);
    }

    protected override void Left(Peer peer)
    {
        if (roles.Remove(peer, out var role))
            players.Save(role);
        room.Remove(peer);
    }

    /// <summary>Messages of those who have not been let in are passed over.</summary>
    void OnRole<T>(ClientMessageID id, Google.Protobuf.MessageParser<T> parser, Action<Peer, RoleRecord, T> handle)
        where T : Google.Protobuf.IMessage<T> => On(id, parser, (peer, message) =>
    {
        if (roles.TryGetValue(peer, out var role))
            handle(peer, role, message);
    });

    void Authenticate(Peer peer, Client_AuthGameRequest request)
    {
        var role = players.Admit(request.RoleId, request.Token);
        if (role != null)
            roles[peer] = role;
        peer.Send(ServerMessageID.ServerAuthGameResponse, new Server_AuthGameResponse
        {
            Code = role == null
                ? Server_AuthGameResponse.Types.ResponseCode.Fail
                : Server_AuthGameResponse.Types.ResponseCode.Ok,
        });
    }

    void Enter(Peer peer, RoleRecord role, Client_Enter_Game_Normal_Req request)
    {
        peer.Send(ServerMessageID.ServerEnterGameNormalRsp, new Server_Enter_Game_Normal_Rsp
        {
            Roomid = room.Id,
            Roomtype = WorldType.WorldCommon,
            Reconnect = request.Reconnect,
            PartitionId = 1,
            ServerId = 1,
            Version = "1",
        });
        peer.Send(ServerMessageID.ServerPreLoadObjects, new Server_PreLoadObjects { Prefabs = { Room.PlayerPrefab } });
    }

    void Leave(Peer peer, RoleRecord role, Client_Leave_Game request)
    {
        room.Remove(peer);
        players.Save(role);
        peer.Send(ServerMessageID.ServerLeaveGame, new Server_Leave_Game { RoleBaseInfo = { role.Card } });
    }
}
