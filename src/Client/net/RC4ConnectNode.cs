using System.Numerics;
using System.Security.Cryptography;
using Google.Protobuf;

namespace Game;

/// <summary>The cipher state of one connection: its key exchange, whether bodies are enciphered, and both sequences.</summary>
[NotReplaceable]
public sealed class RC4ConnectNode
{
    readonly CRandom randomClient = new();
    readonly CRandom randomServer = new();

    public BigInteger ClientPrivateKey { get; set; }

    /// <summary>None until a key exchange is complete, and after the connection was closed.</summary>
    public RC4? Cipher { get; private set; }

    /// <summary>
    /// The key-exchange request is out, its answer not yet in: nothing else may be sent on a ciphering connection.
    /// </summary>
    public bool IsLocked { get; private set; }

    /// <summary>Message bodies are enciphered both ways.</summary>
    public bool NeedCrypt { get; private set; }

    /// <summary>The one message that is sent in clear and without a sequence number: the key-exchange request.</summary>
    public int NoCryptClientMsgID { get; private set; }

    /// <summary>The one message that is received in clear and without a sequence number: the answer to it.</summary>
    public int NoCryptServerMsgID { get; private set; }

    public void Crypt(bool needCrypt, int noCryptClientMsgId, int noCryptServerMsgId)
    {
        NeedCrypt = needCrypt;
        NoCryptClientMsgID = noCryptClientMsgId;
        NoCryptServerMsgID = noCryptServerMsgId;
    }

    public void SetCrypt(bool needCrypt) => NeedCrypt = needCrypt;

    public void LockRC4() => IsLocked = true;

    public void UnLockRC4() => IsLocked = false;

    /// <summary>Draws a new private key and gives the public one.</summary>
    public ByteString GenerateClientPublicKey()
    {
        var shared = NetCryptMgr.Instance;
        byte[] secret = RandomNumberGenerator.GetBytes(shared.PrivateKeyLength - 1);
        ClientPrivateKey = new BigInteger(secret, isUnsigned: true) % shared.P;
        return GeneratePublicKey();
    }

    /// <summary>The public key as the server reads it: the highest byte first, signed.</summary>
    public ByteString GeneratePublicKey()
    {
        var key = BigInteger.ModPow(NetCryptMgr.Instance.G, ClientPrivateKey, NetCryptMgr.Instance.P);
        return ByteString.CopyFrom(key.ToByteArray(isBigEndian: true));
    }

    /// <summary>Makes the cipher from both keys.</summary>
    /// <param name="serverPublicKey">The highest byte first, unsigned.</param>
    /// <returns>False when it is none at all: a multiple of the modulus leaves nothing to encipher with.</returns>
    public bool CalSharedKey(ReadOnlySpan<byte> serverPublicKey)
    {
        var server = new BigInteger(serverPublicKey, isUnsigned: true, isBigEndian: true);
        var shared = BigInteger.ModPow(server, ClientPrivateKey, NetCryptMgr.Instance.P);
        Cipher = shared.IsZero ? null : new RC4(shared.ToByteArray(isUnsigned: true, isBigEndian: true));
        return Cipher != null;
    }

    public void InitClientSeed(int seed) => randomClient.InitSeed(seed);

    public void InitServerSeed(int seed) => randomServer.InitSeed(seed);

    /// <summary>The number for the next message, which keeps it only if it is sent.</summary>
    public int PeekSendSeed() => randomClient.Peek();

    public int NextSendSeed() => randomClient.Next();

    public int NextRecvSeed() => randomServer.Next();

    public void ClearConnectMsg()
    {
        Cipher = null;
        IsLocked = false;
    }
}
