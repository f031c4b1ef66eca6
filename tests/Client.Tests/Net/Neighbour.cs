using Google.Protobuf;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>Another player, who has a line of his own and nothing else: he does what the test tells him to, and goes at its end.</summary>
sealed class Neighbour : IDisposable
{
    const string Line = "Neighbour";

    readonly GTCPConnect line;

    /// <summary>Comes as far as the server's door.</summary>
    public Neighbour(MessageServer server)
    {
        line = new GTCPConnect(sendLength: 30000) { IP = "127.0.0.1", Port = server.Port };
        GNetManager.Instance.AddConnect(Line, line);
        line.AddProtocol(new GTovrinSharedImpl());
        var node = NetCryptMgr.Instance.GetConnectMsg(Line);
        node.Crypt(true, (int)ClientMessageID.ClientExchangeKeyRequest, (int)ServerMessageID.ServerExchangeKeyResponse);
        line.ConnectAsync();
        Headless.Until(() => line.Connected);
        Say(ClientMessageID.ClientExchangeKeyRequest, new Client_ExchangeKeyRequest { PublicKey = node.GenerateClientPublicKey() });
        Headless.Until(() => node.Cipher != null);
    }

    /// <summary>A new role, on its way into the first room.</summary>
    public static Neighbour Enter(Realm realm, string name)
    {
        ulong role = realm.Players.Create(name, new Role_Base_Info { Name = name })!.Card.RoleId;
        var neighbour = new Neighbour(realm.Games[0]);
        neighbour.Say(ClientMessageID.ClientAuthGameRequest,
            new Client_AuthGameRequest { RoleId = role, Token = realm.GamePasses.Issue(role) });
        neighbour.Say(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        return neighbour;
    }

    public void Say(ClientMessageID id, IMessage message) => Assert.True(GNetUtil.SendNetMessage((uint)id, message, Line));

    public void Dispose() => line.Close(byReset: false);
}
