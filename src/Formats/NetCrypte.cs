using System.Buffers.Binary;
using System.Security.Cryptography;
using Engine;

namespace Game;

/// <summary>
/// Encrypts table files in CBC mode, by default with AES. The result begins with the length of the original data.
/// All files use the same initialization vector.
/// </summary>
public sealed class NetCrypte
{
    /// <summary>If false, data is returned unchanged.</summary>
    public bool isCrypte = true;

    /// <summary>The size of the length field, 2 or 4 bytes.</summary>
    public int pkgLen = 2;

    SymmetricAlgorithm cryto = Aes.Create();

    /// <summary>In bits. The initialization vector and the key have the same length.</summary>
    int blockSize = 128;

    public void InitAes() => Use(Aes.Create(), 128);

    public void InitDes() => Use(DES.Create(), 64);

    /// <param name="text">Hexadecimal digits. Extra digits are ignored.</param>
    public void setIV(string text) => cryto.IV = ParseHexString(text[..(blockSize / 4)]);

    /// <inheritdoc cref="setIV"/>
    public void setKey(string text) => cryto.Key = ParseHexString(text[..(blockSize / 4)]);

    public static byte[] ParseHexString(string text) => Convert.FromHexString(text);

    public byte[] Encrypte(byte[] plain)
    {
        if (!isCrypte)
            return plain;
        byte[] encrypted = cryto.EncryptCbc(plain, cryto.IV, PaddingMode.Zeros);
        byte[] result = new byte[pkgLen + encrypted.Length];
        if (pkgLen == 4)
            BinaryPrimitives.WriteInt32BigEndian(result, plain.Length);
        else
            BinaryPrimitives.WriteUInt16BigEndian(result, unchecked((ushort)plain.Length));
        encrypted.CopyTo(result, pkgLen);
        return result;
    }

    /// <exception cref="InvalidDataException">The data is damaged, or wasn't encrypted by <see cref="Encrypte"/>.</exception>
    public byte[] Decrypte(byte[] encrypted)
    {
        if (!isCrypte)
            return encrypted;
        if (encrypted.Length < pkgLen)
        {
            // Keep this text as it is, including its spelling.
            if (pkgLen == 2)
                Log.Error($"indata len less then 2.{encrypted.Length}");
            throw new InvalidDataException($"it has only {encrypted.Length} bytes");
        }
        uint length = pkgLen == 4
            ? BinaryPrimitives.ReadUInt32BigEndian(encrypted)
            : BinaryPrimitives.ReadUInt16BigEndian(encrypted);
        var blocks = encrypted.AsSpan(pkgLen);
        if (blocks.Length % (blockSize / 8) != 0 || length > blocks.Length)
            throw new InvalidDataException($"it should hold {length} bytes, but has {blocks.Length}");
        return cryto.DecryptCbc(blocks, cryto.IV, PaddingMode.None)[..(int)length];
    }

    void Use(SymmetricAlgorithm algorithm, int size)
    {
        cryto = algorithm;
        blockSize = size;
    }
}
