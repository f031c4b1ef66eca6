using System.Numerics;
using System.Security.Cryptography;
using Google.Protobuf;

namespace Game;

/// <summary>The encryption state of a connection: its key exchange, its cipher and the sequence numbers of both directions.</summary>
[NotReplaceable]
public sealed class RC4ConnectNode
{
    readonly CRandom randomClient = new();
    readonly CRandom randomServer = new();

    public BigInteger ClientPrivateKey { get; set; }

    /// <summary>Null if the server has sent no key. A server that doesn't encrypt messages needs none.</summary>
    public RC4? Cipher { get; private set; }

    /// <summary>Whether the key exchange is complete: from then on, all messages may be sent.</summary>
    public bool IsReady { get; private set; }

    /// <summary>
    /// The client is waiting for the response to its key exchange. It must not send anything else on an encrypted connection.
    /// </summary>
    public bool IsLocked { get; private set; }

    /// <summary>Whether message bodies are encrypted.</summary>
    public bool NeedCrypt { get; private set; }

    /// <summary>The request for the key exchange, which is sent unencrypted and without a sequence number.</summary>
    public int NoCryptClientMsgID { get; private set; }

    /// <summary>The response to the key exchange, which is also unencrypted and without a sequence number.</summary>
    public int NoCryptServerMsgID { get; private set; }

    public void Crypt(bool needCrypt, int noCryptClientMsgId, int noCryptServerMsgId)
    {
        NeedCrypt = needCrypt;
        NoCryptClientMsgID = noCryptClientMsgId;
        NoCryptServerMsgID = noCryptServerMsgId;
    }

    public void SetCrypt(bool needCrypt) => NeedCrypt = needCrypt;

    public void LockRC4() => IsLocked = true;

    /// <summary>Completes the key exchange.</summary>
    public void UnLockRC4() => (IsLocked, IsReady) = (false, true);

    /// <summary>Generates a new private key and returns the public one.</summary>
    public ByteString GenerateClientPublicKey()
    {
        var shared = NetCryptMgr.Instance;
        byte[] secret = RandomNumberGenerator.GetBytes(shared.PrivateKeyLength - 1);
        ClientPrivateKey = new BigInteger(secret, isUnsigned: true) % shared.P;
        return GeneratePublicKey();
    }

    /// <summary>Returns the public key in the server's format: big-endian and signed.</summary>
    public ByteString GeneratePublicKey()
    {
        var key = BigInteger.ModPow(NetCryptMgr.Instance.G, ClientPrivateKey, NetCryptMgr.Instance.P);
        return ByteString.CopyFrom(key.ToByteArray(isBigEndian: true));
    }

    /// <summary>Creates the cipher from both keys.</summary>
    /// <param name="serverPublicKey">Big-endian and unsigned.</param>
    /// <returns>False if the key is missing or invalid: a multiple of the modulus leads to an empty shared key.</returns>
    public bool CalSharedKey(ReadOnlySpan<byte> serverPublicKey)
    {
        var server = new BigInteger(serverPublicKey, isUnsigned: true, isBigEndian: true);
        var shared = BigInteger.ModPow(server, ClientPrivateKey, NetCryptMgr.Instance.P);
        Cipher = shared.IsZero ? null : new RC4(shared.ToByteArray(isUnsigned: true, isBigEndian: true));
        return Cipher != null;
    }

    public void InitClientSeed(int seed) => randomClient.InitSeed(seed);

    public void InitServerSeed(int seed) => randomServer.InitSeed(seed);

    /// <summary>The sequence number of the next message. Call <see cref="NextSendSeed"/> once that is sent.</summary>
    public int PeekSendSeed() => randomClient.Peek();

    public int NextSendSeed() => randomClient.Next();

    public int NextRecvSeed() => randomServer.Next();

    public void ClearConnectMsg()
    {
        Cipher = null;
        (IsLocked, IsReady) = (false, false);
    }
}
