using System.Collections.Concurrent;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>Where players pick or make a role, before they are sent on to a game server.</summary>
public sealed class LobbyServer : MessageServer
{
    const int Refused = 1;

    /// <summary>Clients keep little with their account; whoever sends more wants something else.</summary>
    const int LongestSetting = 16_000;

    readonly Realm realm;
    readonly RecordFolder<Client_ClientSetting> settings;
    readonly Dictionary<Peer, string> accounts = [];

    /// <summary>
    /// As whom players are in the world, which their clients say when they stand there. Each role has one line. Other realms look into
    /// it, too.
    /// </summary>
    readonly ConcurrentDictionary<Peer, RoleRecord> roles = [];

    /// <summary>The same lines by their roles: in a full realm, guilds and friends ask for thousands of them at once.</summary>
    readonly ConcurrentDictionary<ulong, Peer> lines = [];

    /// <summary>Lines that broke, and when. Clients try for so long to come back, and friends had better not hear of it.</summary>
    readonly Dictionary<Peer, long> broken = [];
    static readonly TimeSpan patience = TimeSpan.FromSeconds(20);
    readonly TimeProvider clock;

    /// <param name="folder">Where it keeps what clients want to find again.</param>
    public LobbyServer(Realm realm, string folder, TimeProvider clock)
    {
        (this.realm, this.clock) = (realm, clock);
        AtomicFiles.FinishAll(folder);
        settings = new RecordFolder<Client_ClientSetting>(folder);
        On(ClientMessageID.ClientAuth, Client_Auth.Parser, Authenticate);
        On(ClientMessageID.ClientRoleCreate, Client_RoleCreate.Parser, CreateRole);
        On(ClientMessageID.ClientRoleDel, Client_RoleDel.Parser, DeleteRole);
        On(ClientMessageID.ClientEnterGame, Client_EnterGame.Parser, EnterGame);
        On(ClientMessageID.ClientClientSetting, Client_ClientSetting.Parser, KeepSetting);
        On(ClientMessageID.ClientPing, Client_Ping.Parser,
            (peer, _) => peer.Send(ServerMessageID.ServerPingRes, new Server_Ping_res()));
        On(ClientMessageID.ClientLoginFriendReq, Client_LoginFriendReq.Parser, Come);
        On(ClientMessageID.ClientLogoutFriendReq, Client_LogoutFriendReq.Parser, (peer, _) => Leave(peer));
        Repeat(TimeSpan.FromSeconds(1), realm.EndForsaken);
        Repeat(TimeSpan.FromSeconds(1), LeaveBroken);
        Repeat(TimeSpan.FromSeconds(1), () => Saving?.Invoke());
    }

    /// <summary>A role has come into the world, or left it.</summary>
    public event Action<RoleRecord, bool>? PresenceChanged;

    /// <summary>Each second, and last of all: what the disk has refused is tried again.</summary>
    internal event Action? Saving;

    /// <summary>The client of the role, if it is in the world.</summary>
    internal void Send(ulong role, ServerMessageID id, IMessage message) => LineOf(role)?.Send(id, message);

    internal bool IsOnline(ulong role) => LineOf(role) != null;

    /// <summary>Handles a message of those who are in the world, and have not been sent out.</summary>
    /// <param name="answer">None: there is nothing to say.</param>
    internal void On<T>(
        ClientMessageID id, MessageParser<T> parser, ServerMessageID answerId, Func<RoleRecord, T, IMessage?> answer) where T : IMessage<T> =>
        On(id, parser, (peer, message) =>
        {
            if (accounts.ContainsKey(peer) && roles.TryGetValue(peer, out var role) && answer(role, message) is { } said)
                peer.Send(answerId, said);
        });

    protected override void Closed()
    {
        foreach (var peer in roles.Keys)
            Leave(peer);
        Saving?.Invoke();
    }

    protected override void Left(Peer peer)
    {
        Forget(peer);
        if (roles.ContainsKey(peer))
            broken[peer] = clock.GetTimestamp();
    }

    void Forget(Peer peer)
    {
        if (accounts.Remove(peer, out string? account))
            realm.LobbyTokens.Lose(account);
    }

    void LeaveBroken()
    {
        foreach (var (peer, since) in broken.ToArray())
        {
            if (clock.GetElapsedTime(since) < patience)
                continue;
            broken.Remove(peer);
            Leave(peer);
        }
    }

    /// <summary>Whoever was in with the same account is out, of the world too.</summary>
    void Authenticate(Peer peer, Client_Auth request)
    {
        var answer = new Server_Auth_res { Accountid = request.Accountid, Reconnect = request.Reconnect };

        // A line is one account's at a time: nobody is in as hundreds, who would never leave.
        Forget(peer);
        Leave(peer);
        if (realm.LobbyTokens.Accept(request.Accountid, request.Token, returns: request.Reconnect != 0))
        {
            foreach (var other in accounts.Where(other => other.Value == request.Accountid).Select(other => other.Key).ToArray())
            {
                accounts.Remove(other);
                other.Dismiss(ServerMessageID.ServerKickOff, new Server_KickOff { Status = ClientKickOffStatus.AnotherLogin });
            }
            accounts.Add(peer, request.Accountid);
            foreach (var role in realm.Players.RolesOf(request.Accountid))
            {
                answer.RoleBaseInfo.Add(role.Card);
                if (request.Reconnect == 0)
                    realm.Kick(role, ClientKickOffStatus.AnotherLogin);
            }
        }
        else
        {
            answer.ErrCode = Refused;
        }
        peer.Send(ServerMessageID.ServerAuthRes, answer);
        if (answer.ErrCode == 0 && settings.Load(request.Accountid) is { } kept)
            peer.Send(ServerMessageID.ServerClientSettingRes, new Server_ClientSetting_res { Data = kept.Data });
    }

    /// <summary>The client gets it back when the player comes again.</summary>
    void KeepSetting(Peer peer, Client_ClientSetting request)
    {
        bool done = accounts.TryGetValue(peer, out string? account) && request.Data.Length <= LongestSetting;
        if (done)
            settings.Save(account!, request);
        peer.Send(ServerMessageID.ServerClientSettingRes, new Server_ClientSetting_res { ErrCode = done ? 0 : Refused });
    }

    void CreateRole(Peer peer, Client_RoleCreate request)
    {
        var card = request.RoleBaseInfo ?? new Role_Base_Info();
        var answer = new Server_RoleCreate_res { ErrCode = Refused };
        try
        {
            if (accounts.TryGetValue(peer, out string? account))
            {
                answer.RoleBaseInfo = realm.Players.Create(account, card)?.Card;
                answer.ErrCode = answer.RoleBaseInfo != null ? 0 : (int)realm.Players.WhyNot(account, card);
            }
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Console.Error.WriteLine($"{card.Name} can't be kept: {e.Message}");
            answer.ErrCode = (int)RoleRefusal.NotKept;
        }
        peer.Send(ServerMessageID.ServerRoleCreateRes, answer);
    }

    void DeleteRole(Peer peer, Client_RoleDel request)
    {
        var role = Own(peer, request.RoleId);
        bool isDeleted = false;
        try
        {
            if (role != null)
                realm.EndHomeOf(request.RoleId);

            // Before all else: when the power fails in between, the guild forgets the role as soon as the servers begin anew.
            isDeleted = role != null && realm.Players.Delete(role.Account, request.RoleId);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Console.Error.WriteLine($"{role!.Card.Name} can't be deleted: {e.Message}");
        }
        if (isDeleted)
        {
            realm.Guilds.RemoveCharacter(request.RoleId, role!.Card.Name);
            realm.Kick(role, ClientKickOffStatus.Unknown);
            realm.Chat.Forget(request.RoleId);
            if (LineOf(request.RoleId) is { } there)
                Leave(there);
            realm.Friends.SendDeletion(role);
        }
        peer.Send(ServerMessageID.ServerRoleDelRes, new Server_RoleDel_res { ErrCode = isDeleted ? 0 : Refused, RoleId = request.RoleId });
    }

    /// <summary>Nobody is in the world twice, with the same bag: not as another role of the account, nor as this one, where he was before.</summary>
    void EnterGame(Peer peer, Client_EnterGame request)
    {
        var role = Own(peer, request.RoleId);
        foreach (var known in role == null ? [] : realm.Players.RolesOf(role.Account))
        {
            realm.Kick(known, ClientKickOffStatus.AnotherLogin);
            if (known != role && LineOf(known.Card.RoleId) is { } there)
                Leave(there);
        }
        peer.Send(ServerMessageID.ServerEnterGameRes, role != null
            ? new Server_EnterGame_res
            {
                RoleId = request.RoleId,
                RoomType = request.RoomType,
                Url = realm.Return(role).Address,
                Token = realm.GameTokens.Issue(request.RoleId),
            }
            : new Server_EnterGame_res { ErrCode = Refused });
    }

    void Come(Peer peer, Client_LoginFriendReq request)
    {
        var role = ulong.TryParse(request.Uid, out ulong id) ? Own(peer, id) : null;
        if (role != null)
        {
            // However late his lost line is noticed, what he is to hear comes here.
            if (LineOf(id) is { } earlier)
                roles.TryRemove(earlier, out _);
            Leave(peer);
            roles[peer] = role;
            lines[id] = peer;
        }
        peer.Send(ServerMessageID.ServerLoginFriendRsp, new Server_LoginFriendRsp
        {
            Res = role != null ? ClientRspStatus.Success : ClientRspStatus.NoAuth, Uid = request.Uid,
        });
        if (role != null)
            TellOthers(role, isOnline: true);
    }

    /// <returns>None when the role doesn't belong to the peer's account.</returns>
    RoleRecord? Own(Peer peer, ulong id) =>
        accounts.TryGetValue(peer, out string? account) && realm.Players.Find(id) is { } role && role.Account == account ? role : null;

    Peer? LineOf(ulong role) => lines.GetValueOrDefault(role);

    void Leave(Peer peer)
    {
        if (!roles.TryRemove(peer, out var role))
            return;
        lines.TryRemove(role.Card.RoleId, out _);
        TellOthers(role, isOnline: false);
    }

    /// <summary>When one of them can't take note of it, as the disk refuses, the others still do.</summary>
    void TellOthers(RoleRecord role, bool isOnline)
    {
        foreach (var hear in Delegate.EnumerateInvocationList(PresenceChanged))
        {
            try
            {
                hear(role, isOnline);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                Console.Error.WriteLine($"That {role.Card.Name} has {(isOnline ? "come" : "gone")} is not kept: {e.Message}");
            }
        }
    }
}
