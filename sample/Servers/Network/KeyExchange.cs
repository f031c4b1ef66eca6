using System.Numerics;
using System.Security.Cryptography;

namespace Servers;

/// <summary>The server's side of the key exchange (Diffie-Hellman).</summary>
public sealed class KeyExchange
{
    public static readonly BigInteger Modulus = 0x01B7E5D0A3C94F;

    static readonly BigInteger generator = 2;

    readonly BigInteger secret = new(RandomNumberGenerator.GetBytes(5), isUnsigned: true);

    /// <summary>Sent to the client, highest byte first.</summary>
    public byte[] PublicKey => BigInteger.ModPow(generator, secret, Modulus).ToByteArray(isUnsigned: true, isBigEndian: true);

    /// <returns>The shared key for the cipher.</returns>
    public byte[] Agree(ReadOnlySpan<byte> clientKey)
    {
        var client = new BigInteger(clientKey, isUnsigned: true, isBigEndian: true);
        return BigInteger.ModPow(client, secret, Modulus).ToByteArray(isUnsigned: true, isBigEndian: true);
    }
}
