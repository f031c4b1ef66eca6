using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>Players choose or create a character here before they enter a room, and stay connected while they play.</summary>
public sealed class LobbyServer : MessageServer
{
    const int Rejected = 1;

    readonly Realm realm;
    readonly Records<Client_ClientSetting> settings;
    readonly Dictionary<Peer, string> accounts = [];

    /// <summary>The characters that are in the world, by connection.</summary>
    readonly Dictionary<Peer, RoleRecord> roles = [];

    /// <summary>Lost connections, with timestamps. Friends aren't notified while the clients still try to reconnect.</summary>
    readonly Dictionary<Peer, long> lostConnections = [];
    static readonly TimeSpan timeToReconnect = TimeSpan.FromSeconds(20);
    readonly TimeProvider clock;

    /// <param name="kind">The kind of the records with the clients' settings.</param>
    public LobbyServer(Realm realm, string kind, TimeProvider clock) : base(realm.Database)
    {
        (this.realm, this.clock) = (realm, clock);
        settings = new Records<Client_ClientSetting>(realm.Database, kind);
        On(ClientMessageID.ClientAuth, Client_Auth.Parser, Authenticate);
        On(ClientMessageID.ClientRoleCreate, Client_RoleCreate.Parser, CreateRole);
        On(ClientMessageID.ClientRoleDel, Client_RoleDel.Parser, DeleteRole);
        On(ClientMessageID.ClientEnterGame, Client_EnterGame.Parser, EnterGame);
        On(ClientMessageID.ClientClientSetting, Client_ClientSetting.Parser, SaveSetting);
        On(ClientMessageID.ClientPing, Client_Ping.Parser,
            (peer, _) => peer.Send(ServerMessageID.ServerPingRes, new Server_Ping_res()));
        On(ClientMessageID.ClientLoginFriendReq, Client_LoginFriendReq.Parser, EnterWorld);
        On(ClientMessageID.ClientLogoutFriendReq, Client_LogoutFriendReq.Parser, (peer, _) => LeaveWorld(peer));
        Repeat(TimeSpan.FromSeconds(1), realm.CloseUnused);
        Repeat(TimeSpan.FromSeconds(1), RemoveLost);
    }

    /// <summary>A character has entered the world (true) or left it.</summary>
    public event Action<RoleRecord, bool>? PresenceChanged;

    /// <summary>Sends a message to a character's client, if the character is in the world.</summary>
    internal void Send(ulong role, ServerMessageID id, IMessage message) => ConnectionOf(role)?.Send(id, message);

    /// <summary>The characters that are in the world.</summary>
    public IEnumerable<RoleRecord> Online => roles.Values;

    internal bool IsOnline(ulong role) => ConnectionOf(role) != null;

    /// <summary>Handles a request from players who are in the world and haven't been kicked.</summary>
    /// <param name="respond">Returns null if there is no response.</param>
    internal void On<T>(
        ClientMessageID id, MessageParser<T> parser, ServerMessageID responseId, Func<RoleRecord, T, IMessage?> respond) where T : IMessage<T> =>
        On(id, parser, (peer, message) =>
        {
            if (accounts.ContainsKey(peer) && roles.TryGetValue(peer, out var role) && respond(role, message) is { } response)
                peer.Send(responseId, response);
        });

    protected override void OnClosed()
    {
        foreach (var peer in roles.Keys.ToArray())
            LeaveWorld(peer);
    }

    protected override void OnDisconnected(Peer peer)
    {
        LogOut(peer);
        if (roles.ContainsKey(peer))
            lostConnections[peer] = clock.GetTimestamp();
    }

    void LogOut(Peer peer)
    {
        if (accounts.Remove(peer, out string? account))
            realm.LobbyTokens.Disconnect(account);
    }

    void RemoveLost()
    {
        foreach (var (peer, since) in lostConnections.ToArray())
        {
            if (clock.GetElapsedTime(since) < timeToReconnect)
                continue;
            lostConnections.Remove(peer);
            LeaveWorld(peer);
        }
    }

    /// <summary>Ends the account's previous login. Except when reconnecting, the account's characters also leave their rooms.</summary>
    void Authenticate(Peer peer, Client_Auth request)
    {
        var response = new Server_Auth_res { Accountid = request.Accountid, Reconnect = request.Reconnect };

        // A connection can have only one account. Otherwise, its earlier accounts would stay logged in when it ends.
        LogOut(peer);
        LeaveWorld(peer);
        if (realm.LobbyTokens.Accept(request.Accountid, request.Token, isReconnect: request.Reconnect != 0))
        {
            foreach (var other in accounts.Where(other => other.Value == request.Accountid).Select(other => other.Key).ToArray())
            {
                accounts.Remove(other);
                other.Dismiss(ServerMessageID.ServerKickOff, new Server_KickOff { Status = ClientKickOffStatus.AnotherLogin });
            }
            accounts.Add(peer, request.Accountid);
            foreach (var role in realm.Players.RolesOf(request.Accountid))
            {
                response.RoleBaseInfo.Add(role.Card);
                if (request.Reconnect != 0)
                    continue;
                realm.Kick(role, ClientKickOffStatus.AnotherLogin);
                realm.EndVisit(role);
            }
        }
        else
        {
            response.ErrCode = Rejected;
        }
        peer.Send(ServerMessageID.ServerAuthRes, response);
        if (response.ErrCode == 0 && settings.Load(request.Accountid) is { } saved)
            peer.Send(ServerMessageID.ServerClientSettingRes, new Server_ClientSetting_res { Data = saved.Data });
    }

    /// <summary>The client gets its settings back at the next login.</summary>
    void SaveSetting(Peer peer, Client_ClientSetting request)
    {
        bool isAccepted = accounts.TryGetValue(peer, out string? account);
        if (isAccepted)
            settings.Save(account!, request);
        peer.Send(ServerMessageID.ServerClientSettingRes, new Server_ClientSetting_res { ErrCode = isAccepted ? 0 : Rejected });
    }

    void CreateRole(Peer peer, Client_RoleCreate request)
    {
        var response = new Server_RoleCreate_res { ErrCode = Rejected };
        var card = request.RoleBaseInfo ?? new Role_Base_Info();
        if (accounts.TryGetValue(peer, out string? account))
        {
            response.ErrCode = (int)realm.Players.ReasonToReject(account, card);
            response.RoleBaseInfo = realm.Players.Create(account, card)?.Card;
        }

        // In the background, so that the other players don't wait for the disk.
        _ = Task.Run(() =>
        {
            if (response.RoleBaseInfo is { } created && !realm.Database.Save())
            {
                realm.Database.Run(() => realm.Players.Delete(account!, created.RoleId));
                response = new Server_RoleCreate_res { ErrCode = (int)RoleCreationError.NotSaved };
            }
            peer.Send(ServerMessageID.ServerRoleCreateRes, response);
        });
    }

    void DeleteRole(Peer peer, Client_RoleDel request)
    {
        var role = OwnRole(peer, request.RoleId);
        if (role != null)
        {
            realm.CloseHomeOf(request.RoleId);
            realm.Guilds.RemoveCharacter(request.RoleId);
            realm.Players.Delete(role.Account, request.RoleId);
            realm.Kick(role, ClientKickOffStatus.Unknown);
            realm.Chat.RemoveRole(request.RoleId);
            if (ConnectionOf(request.RoleId) is { } connection)
                LeaveWorld(connection);
            realm.Friends.SendDeletion(role);
        }
        peer.Send(ServerMessageID.ServerRoleDelRes, new Server_RoleDel_res { ErrCode = role != null ? 0 : Rejected, RoleId = request.RoleId });
    }

    /// <summary>An account can have only one character in the world, in one room. Its characters share items, which would be duplicated.</summary>
    void EnterGame(Peer peer, Client_EnterGame request)
    {
        var role = OwnRole(peer, request.RoleId);
        foreach (var character in role == null ? [] : realm.Players.RolesOf(role.Account))
        {
            realm.Kick(character, ClientKickOffStatus.AnotherLogin);
            if (character != role && ConnectionOf(character.Card.RoleId) is { } connection)
                LeaveWorld(connection);
        }
        peer.Send(ServerMessageID.ServerEnterGameRes, role != null
            ? new Server_EnterGame_res
            {
                RoleId = request.RoleId,
                RoomType = request.RoomType,
                Url = realm.AssignRoom(role).Address,
                Token = realm.GameTokens.Issue(request.RoleId),
            }
            : new Server_EnterGame_res { ErrCode = Rejected });
    }

    void EnterWorld(Peer peer, Client_LoginFriendReq request)
    {
        var role = ulong.TryParse(request.Uid, out ulong id) ? OwnRole(peer, id) : null;
        if (role != null)
        {
            // The server may not have noticed yet that the previous connection is lost.
            if (ConnectionOf(id) is { } earlier)
                roles.Remove(earlier);
            LeaveWorld(peer);
            roles[peer] = role;
        }
        peer.Send(ServerMessageID.ServerLoginFriendRsp, new Server_LoginFriendRsp
        {
            Res = role != null ? ClientRspStatus.Success : ClientRspStatus.NoAuth, Uid = request.Uid,
        });
        if (role != null)
            PresenceChanged?.Invoke(role, true);
    }

    /// <returns>Null if the character belongs to another account.</returns>
    RoleRecord? OwnRole(Peer peer, ulong id) =>
        accounts.TryGetValue(peer, out string? account) && realm.Players.Find(id) is { } role && role.Account == account ? role : null;

    Peer? ConnectionOf(ulong role) => roles.FirstOrDefault(connection => connection.Value.Card.RoleId == role).Key;

    void LeaveWorld(Peer peer)
    {
        if (!roles.Remove(peer, out var role))
            return;
        PresenceChanged?.Invoke(role, false);
    }
}
