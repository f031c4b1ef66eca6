using System.Numerics;
using System.Security.Cryptography;

namespace Servers;

/// <summary>The server's half of agreeing on a key that nobody who listens can know.</summary>
public sealed class KeyExchange
{
    public static readonly BigInteger Modulus = 0x01B7E5D0A3C94F;

    static readonly BigInteger generator = 2;

    readonly BigInteger secret = new(RandomNumberGenerator.GetBytes(5), isUnsigned: true);

    /// <summary>For the client, highest byte first.</summary>
    public byte[] PublicKey => BigInteger.ModPow(generator, secret, Modulus).ToByteArray(isUnsigned: true, isBigEndian: true);

    /// <summary>The key of the cipher, made from the client's half.</summary>
    public byte[] Agree(ReadOnlySpan<byte> clientKey)
    {
        var client = new BigInteger(clientKey, isUnsigned: true, isBigEndian: true);
        return BigInteger.ModPow(client, secret, Modulus).ToByteArray(isUnsigned: true, isBigEndian: true);
    }
}
