using Tovrin;

namespace Game;

/// <summary>Completes the key exchange of both connections.</summary>
public sealed class GTovrinSharedImpl : GShareBase
{
    protected override void ON_Server_ExchangeKeyResponse(Server_ExchangeKeyResponse ps)
    {
        string name = Connect!.ConnectName;
        var node = NetCryptMgr.Instance.GetConnectMsg(name);
        node.SetCrypt(ps.Crypto);
        if (!node.CalSharedKey(ps.PublicKey.Span) && ps.Crypto)
        {
            Connect.Fail("The server sent no valid public key");
            return;
        }

        // Listeners send messages at once, so everything must be ready before the event is raised.
        node.UnLockRC4();
        node.InitClientSeed(ps.SeedCli);
        node.InitServerSeed(ps.SeedSvr);
        if (name == GGameTcpConnect.Name)
            GameEvents.HasGamePublicKey.Raise();
        else if (name == GLobbyTcpConnect.Name)
            GameEvents.HasLobbyPublicKey.Raise();
    }
}
