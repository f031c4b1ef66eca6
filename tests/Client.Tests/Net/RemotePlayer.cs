using Google.Protobuf;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>Another player, who has a line of his own and nothing else: he does what the test tells him to, and goes at its end.</summary>
sealed class RemotePlayer : IDisposable
{
    readonly string name;

    /// <summary>Comes as far as the server's door.</summary>
    /// <param name="name">Of the line: there is one for each neighbour.</param>
    /// <param name="messages">Gets all that the server says to him.</param>
    public RemotePlayer(MessageServer server, string name = "Neighbour", GProtocol? messages = null)
    {
        this.name = name;
        var connection = new GTCPConnect(sendLength: 30000) { IP = "127.0.0.1", Port = server.Port };
        GNetManager.Instance.AddConnect(name, connection);
        connection.AddProtocol(new GTovrinSharedImpl());
        if (messages != null)
            connection.AddProtocol(messages);
        var node = NetCryptMgr.Instance.GetConnectMsg(name);
        node.Crypt(true, (int)ClientMessageID.ClientExchangeKeyRequest, (int)ServerMessageID.ServerExchangeKeyResponse);
        connection.ConnectAsync();
        Headless.Until(() => connection.Connected);
        Send(ClientMessageID.ClientExchangeKeyRequest, new Client_ExchangeKeyRequest { PublicKey = node.GenerateClientPublicKey() });
        Headless.Until(() => node.Cipher != null);
    }

    /// <summary>A new role, on its way into the first room.</summary>
    public static RemotePlayer Enter(Realm realm, string name) =>
        Enter(realm, realm.Players.Create(name, new Role_Base_Info { Name = name })!);

    public static RemotePlayer Enter(Realm realm, RoleRecord who, GProtocol? messages = null)
    {
        ulong role = who.Card.RoleId;
        var player = new RemotePlayer(realm.Find(who.Room)!, who.Card.Name, messages);
        player.Send(ClientMessageID.ClientAuthGameRequest,
            new Client_AuthGameRequest { RoleId = role, Token = realm.GameTokens.Issue(role) });
        player.Send(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        return player;
    }

    /// <summary>He is in the world, as friends and guilds see it, and in no room.</summary>
    public static RemotePlayer EnterLobby(Realm realm, RoleRecord who, GProtocol? messages = null)
    {
        var player = new RemotePlayer(realm.Lobby, who.Card.Name + " at the lobby", messages);
        player.Send(ClientMessageID.ClientAuth,
            new Client_Auth { Accountid = who.Account, Token = realm.LobbyTokens.Issue(who.Account) });
        player.Send(ClientMessageID.ClientLoginFriendReq, new Client_LoginFriendReq { Uid = $"{who.Card.RoleId}" });
        return player;
    }

    public void Send(ClientMessageID id, IMessage message) => Assert.True(GNetUtil.SendNetMessage((uint)id, message, name));

    public void Dispose()
    {
        GNetManager.Instance.DestroyConnect(name);
        NetCryptMgr.Instance.ClearConnectMsg(name);
    }
}
