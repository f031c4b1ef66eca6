/*
 * Completes the key exchange with the server by filling the state that NetCryptMgr keeps under the
 * connection's name. The connection offers received messages to DealProtocol, which parses the
 * response, sets up the keys and only then raises the message's event. GNetUtil and IConnect use
 * the same state for later messages.
 */
using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>Completes the key exchange on whichever connection its answer comes.</summary>
public sealed class GTovrinSharedImpl : GProtocol
{
    public GTovrinSharedImpl()
    {
        SendProtocol.RegisterCmd((uint)ClientMessageID.ClientExchangeKeyRequest, Client_ExchangeKeyRequest.Parser);
        SendProtocol.RegisterCmd((uint)ServerMessageID.ServerErrorNtf, Server_Error_Ntf.Parser);
        SendProtocol.RegisterCmd((uint)ServerMessageID.ServerExchangeKeyResponse, Server_ExchangeKeyResponse.Parser);
    }

    public override bool DealProtocol(ProtocolStruct frame)
    {
        // False doesn't stop other protocols from getting the message; if none takes it, the
        // connection logs an error.
        if (frame.protoId != (uint)ServerMessageID.ServerExchangeKeyResponse)
            return false;
        var message = ProtocolStructToProtoBuf<Server_ExchangeKeyResponse>(frame);
        ON_Server_ExchangeKeyResponse(message!);
        DispatchNetMsg(frame.protoId, message);
        return true;
    }

    /// <summary>
    /// GNetUtil locks an encrypted connection after sending the request and refuses further sends
    /// while it is locked.
    /// </summary>
    void ON_Server_ExchangeKeyResponse(Server_ExchangeKeyResponse ps)
    {
        string name = Connect!.ConnectName;
        var node = NetCryptMgr.Instance.GetConnectMsg(name);
        node.SetCrypt(ps.Crypto);
        // Read as signed, the bytes 80 01 would give -32767 instead of 32769.
        node.SetServerPublicKey(new BigInteger(ps.PublicKey.Span, isUnsigned: true, isBigEndian: true));
        if (!node.CalSharedKey())
        {
            Connect.Fail("The server's public key is none");
            return;
        }

        // Listeners send at once, so everything must be ready before they hear of it.
        node.UnLockRC4();
        node.InitClientSeed(ps.SeedCli);
        node.InitServerSeed(ps.SeedSvr);
        if (name == GGameTcpConnect.Name)
            GameApp.Instance.DispatchEvent(GameMessage.HasGamePublicKey);
        else if (name == GLobbyTcpConnect.Name)
            GameApp.Instance.DispatchEvent(GameMessage.HasLobbyPublicKey);
    }
}
