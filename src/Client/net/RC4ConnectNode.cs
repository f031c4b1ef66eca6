using System.Numerics;
using System.Security.Cryptography;
using Engine;
using Google.Protobuf;

namespace Game;

/// <summary>The cipher state of one connection: its key exchange, whether bodies are enciphered, and both sequences.</summary>
public sealed class RC4ConnectNode
{
    readonly CRandom randomClient = new();
    readonly CRandom randomServer = new();

    public BigInteger ClientPrivateKey { get; private set; }

    public BigInteger ServerPublicKey { get; private set; }

    public BigInteger SharedKey { get; private set; }

    /// <summary>None until a key exchange is complete, and after the connection was closed.</summary>
    public RC4? Cipher { get; private set; }

    /// <summary>The key-exchange request is out, its answer not yet in: nothing else may be sent on a ciphering connection.</summary>
    public bool IsLocked { get; private set; }

    /// <summary>Message bodies are enciphered both ways.</summary>
    public bool NeedCrypt { get; private set; }

    /// <summary>The one message that is sent in clear and without a sequence number: the key-exchange request.</summary>
    public int NoCryptClientMsgID { get; private set; }

    /// <summary>The one message that is received in clear and without a sequence number: the answer to it.</summary>
    public int NoCryptServerMsgID { get; private set; }

    /// <summary>How the connection's last attempt to connect ended.</summary>
    public bool ConnectedSuccess { get; private set; }

    public void Crypt(bool needCrypt, int noCryptClientMsgId, int noCryptServerMsgId)
    {
        NeedCrypt = needCrypt;
        NoCryptClientMsgID = noCryptClientMsgId;
        NoCryptServerMsgID = noCryptServerMsgId;
    }

    public void SetCrypt(bool needCrypt) => NeedCrypt = needCrypt;

    public void ConnectState(bool connected) => ConnectedSuccess = connected;

    public void LockRC4() => IsLocked = true;

    public void UnLockRC4() => IsLocked = false;

    /// <summary>Draws a new private key and gives the public one as the server reads it: the highest byte first, signed.</summary>
    public ByteString GenerateClientPublicKey()
    {
        var shared = NetCryptMgr.Instance;
        var random = RandomNumberGenerator.GetBytes(shared.PrivateKeyLength - 1);
        ClientPrivateKey = new BigInteger(random, isUnsigned: true) % shared.P;
        var publicKey = BigInteger.ModPow(shared.G, ClientPrivateKey, shared.P);
        return ByteString.CopyFrom(publicKey.ToByteArray(isBigEndian: true));
    }

    public void SetServerPublicKey(BigInteger key) => ServerPublicKey = key;

    /// <summary>Makes the cipher from both keys.</summary>
    /// <returns>False when the server's key is none at all: a multiple of the modulus leaves nothing to encipher with.</returns>
    public bool CalSharedKey()
    {
        SharedKey = BigInteger.ModPow(ServerPublicKey, ClientPrivateKey, NetCryptMgr.Instance.P);
        Cipher = SharedKey.IsZero ? null : new RC4(SharedKey.ToByteArray(isUnsigned: true, isBigEndian: true));
        return Cipher != null;
    }

    /// <summary>Enciphers or deciphers a whole body.</summary>
    /// <returns>Nothing, and a line in the log, while there is no key.</returns>
    public ByteString RC4Crypt(ByteString body)
    {
        if (Cipher == null)
        {
            Log.Error("You need to calculate shareKey!");
            return ByteString.Empty;
        }
        var transformed = new byte[body.Length];
        Cipher.Transform(body.Span, transformed);
        return UnsafeByteOperations.UnsafeWrap(transformed);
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
