using Google.Protobuf;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>Another player, who has a line of his own and nothing else: he does what the test tells him to, and goes at its end.</summary>
sealed class Neighbour : IDisposable
{
    readonly string name;

    /// <summary>Comes as far as the server's door.</summary>
    /// <param name="name">Of the line: there is one for each neighbour.</param>
    /// <param name="ears">Gets all that the server says to him.</param>
    public Neighbour(MessageServer server, string name = "Neighbour", GProtocol? ears = null)
    {
        this.name = name;
        var line = new GTCPConnect(sendLength: 30000) { IP = "127.0.0.1", Port = server.Port };
        GNetManager.Instance.AddConnect(name, line);
        line.AddProtocol(new GTovrinSharedImpl());
        if (ears != null)
            line.AddProtocol(ears);
        var node = NetCryptMgr.Instance.GetConnectMsg(name);
        node.Crypt(true, (int)ClientMessageID.ClientExchangeKeyRequest, (int)ServerMessageID.ServerExchangeKeyResponse);
        line.ConnectAsync();
        Headless.Until(() => line.Connected);
        Say(ClientMessageID.ClientExchangeKeyRequest, new Client_ExchangeKeyRequest { PublicKey = node.GenerateClientPublicKey() });
        Headless.Until(() => node.Cipher != null);
    }

    /// <summary>A new role, on its way into the first room.</summary>
    public static Neighbour Enter(Realm realm, string name) =>
        Enter(realm, realm.Players.Create(name, new Role_Base_Info { Name = name })!);

    public static Neighbour Enter(Realm realm, RoleRecord who, GProtocol? ears = null)
    {
        ulong role = who.Card.RoleId;
        var neighbour = new Neighbour(realm.Find(who.Room)!, who.Card.Name, ears);
        neighbour.Say(ClientMessageID.ClientAuthGameRequest,
            new Client_AuthGameRequest { RoleId = role, Token = realm.GamePasses.Issue(role) });
        neighbour.Say(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        return neighbour;
    }

    /// <summary>He is in the world, as friends and guilds see it, and in no room.</summary>
    public static Neighbour EnterLobby(Realm realm, RoleRecord who, GProtocol? ears = null)
    {
        var neighbour = new Neighbour(realm.Lobby, who.Card.Name + " at the lobby", ears);
        neighbour.Say(ClientMessageID.ClientAuth,
            new Client_Auth { Accountid = who.Account, Token = realm.LobbyPasses.Issue(who.Account) });
        neighbour.Say(ClientMessageID.ClientLoginFriendReq, new Client_LoginFriendReq { Uid = $"{who.Card.RoleId}" });
        return neighbour;
    }

    public void Say(ClientMessageID id, IMessage message) => Assert.True(GNetUtil.SendNetMessage((uint)id, message, name));

    public void Dispose()
    {
        GNetManager.Instance.DestroyConnect(name);
        NetCryptMgr.Instance.ClearConnectMsg(name);
    }
}
