using System.Buffers.Binary;
using System.Security.Cryptography;
using Engine;

namespace Game;

/// <summary>
/// The cipher of the table files: blocks of AES, each chained to the one before, behind the length of the plain bytes. The
/// start vector is the same for every file.
/// </summary>
public sealed class NetCrypte
{
    /// <summary>False hands everything through as it is.</summary>
    public bool isCrypte = true;

    /// <summary>How many bytes the length takes, 2 or 4.</summary>
    public int pkgLen = 2;

    SymmetricAlgorithm cryto = Aes.Create();
    int blockSize = 128;

    public void InitAes() => Use(Aes.Create(), 128);

    public void InitDes() => Use(DES.Create(), 64);

    /// <param name="text">Hexadecimal digits; those beyond the cipher's size are ignored.</param>
    public void setIV(string text) => cryto.IV = ParseHexString(text[..(blockSize / 4)]);

    /// <inheritdoc cref="setIV"/>
    public void setKey(string text) => cryto.Key = ParseHexString(text[..(blockSize / 4)]);

    public static byte[] ParseHexString(string text) => Convert.FromHexString(text);

    public byte[] Encrypte(byte[] plain)
    {
        if (!isCrypte)
            return plain;
        byte[] enciphered = cryto.EncryptCbc(plain, cryto.IV, PaddingMode.Zeros);
        byte[] result = new byte[pkgLen + enciphered.Length];
        if (pkgLen == 4)
            BinaryPrimitives.WriteInt32BigEndian(result, plain.Length);
        else
            BinaryPrimitives.WriteUInt16BigEndian(result, unchecked((ushort)plain.Length));
        enciphered.CopyTo(result, pkgLen);
        return result;
    }

    /// <exception cref="InvalidDataException">These bytes weren't made by <see cref="Encrypte"/>, or are damaged.</exception>
    public byte[] Decrypte(byte[] enciphered)
    {
        if (!isCrypte)
            return enciphered;
        if (enciphered.Length < pkgLen)
        {
            if (pkgLen == 2)
                Log.Error($"indata len less then 2.{enciphered.Length}");
            throw new InvalidDataException($"it has only {enciphered.Length} bytes");
        }
        uint length = pkgLen == 4
            ? BinaryPrimitives.ReadUInt32BigEndian(enciphered)
            : BinaryPrimitives.ReadUInt16BigEndian(enciphered);
        var blocks = enciphered.AsSpan(pkgLen);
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
