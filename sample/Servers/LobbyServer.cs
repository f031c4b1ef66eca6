/*
 * Answers clients in the lobby, from signing in to leaving for the game server. Signing in ties
 * the connection to an account id, and the handlers for roles look that up, so they refuse a peer
 * that has not signed in. The player book keeps the roles and issues the pass that a client gets
 * along with the game server's address.
 */
using Tovrin;

namespace Servers;

/// <summary>Where players pick or make a role, before they are sent on to a game server.</summary>
public sealed class LobbyServer : MessageServer
{
    /// <summary>
    /// Successful answers carry 0, which is also what protobuf leaves in a field that nobody sets.
    /// </summary>
    const int Refused = 1;

    readonly PlayerBook players;
    readonly GameServer game;
    /// <summary>
    /// An entry lasts from signing in until the peer leaves; signing in again replaces the account.
    /// </summary>
    readonly Dictionary<Peer, string> accounts = [];

    public LobbyServer(PlayerBook players, GameServer game)
    {
        this.players = players;
        this.game = game;
        On(ClientMessageID.ClientAuth, Client_Auth.Parser, Authenticate);
        On(ClientMessageID.ClientRoleCreate, Client_RoleCreate.Parser, CreateRole);
        On(ClientMessageID.ClientRoleDel, Client_RoleDel.Parser, DeleteRole);
        On(ClientMessageID.ClientEnterGame, Client_EnterGame.Parser, EnterGame);
        On(ClientMessageID.ClientPing, Client_Ping.Parser,
            (peer, _) => peer.Send(ServerMessageID.ServerPingRes, new Server_Ping_res()));
    }

    protected override void Left(Peer peer) => accounts.Remove(peer);

    void Authenticate(Peer peer, Client_Auth request)
    {
        var answer = new Server_Auth_res { Accountid = request.Accountid, Reconnect = request.Reconnect };
        if (request.Accountid.Length == 0)
        {
            answer.ErrCode = Refused;
        }
        else
        {
            accounts[peer] = request.Accountid;
            answer.RoleBaseInfo.AddRange(players.RolesOf(request.Accountid).Select(role => role.Card));
        }
        peer.Send(ServerMessageID.ServerAuthRes, answer);
    }

    void CreateRole(Peer peer, Client_RoleCreate request)
    {
        // Without an account or role data, nothing is created. A null from the player book is
        // refused in the same way, and the answer then has no card.
        var made = accounts.TryGetValue(peer, out string? account) && request.RoleBaseInfo != null
            ? players.Create(account, request.RoleBaseInfo)
            : null;
        peer.Send(ServerMessageID.ServerRoleCreateRes,
            new Server_RoleCreate_res { ErrCode = made == null ? Refused : 0, RoleBaseInfo = made?.Card });
    }

    void DeleteRole(Peer peer, Client_RoleDel request)
    {
        bool done = accounts.TryGetValue(peer, out string? account) && players.Delete(account, request.RoleId);
        peer.Send(ServerMessageID.ServerRoleDelRes, new Server_RoleDel_res { ErrCode = done ? 0 : Refused, RoleId = request.RoleId });
    }

    void EnterGame(Peer peer, Client_EnterGame request)
    {
        // The client chooses the id, so it must be among the account's own roles, or the pass
        // would open somebody else's.
        bool own = accounts.TryGetValue(peer, out string? account)
            && players.RolesOf(account).Any(role => role.Card.RoleId == request.RoleId);
        peer.Send(ServerMessageID.ServerEnterGameRes, own
            ? new Server_EnterGame_res
            {
                RoleId = request.RoleId,
                RoomType = request.RoomType,
                Url = $"127.0.0.1:{game.Port}",
                Token = players.IssuePass(request.RoleId),
            }
            : new Server_EnterGame_res { ErrCode = Refused });
    }
}
