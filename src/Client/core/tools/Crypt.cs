/*
 * Turns text into DES-encrypted Base64 and back, and offers plain Base64 conversion and text
 * extraction from byte buffers. Encryption and decryption share one cipher setup, so a text can be
 * read back with the key that wrote it. Decrypt only drains the stream that DecryptToStream
 * builds. Base64Decode passes its bytes through the buffer reader, so its result ends at the first
 * zero character. Plain Base64 methods log malformed input and return it, whereas the encryption
 * methods let exceptions reach the caller.
 */
using System.Security.Cryptography;
using System.Text;
using Engine;

namespace Game;

/// <summary>Encrypts script files with DES, converts texts to and from Base64, and reads strings from fixed-size buffers.</summary>
public static class Crypt
{
    static readonly UTF8Encoding utf8 = new(encoderShouldEmitUTF8Identifier: false);

    /// <param name="keyBytes">Eight bytes, which are also the initialization vector.</param>
    public static string Encrypt(string? originalString, byte[] keyBytes)
    {
        if (string.IsNullOrEmpty(originalString))
            return "";
        using var des = Cipher(keyBytes);
        // PKCS7 adds padding even to full blocks, so a text of 8 bytes becomes 16 encrypted bytes
        // and 24 Base64 characters.
        return Convert.ToBase64String(des.EncryptCbc(utf8.GetBytes(originalString), keyBytes));
    }

    public static string Decrypt(string? cryptedString, byte[] keyBytes)
    {
        using var stream = DecryptToStream(cryptedString, keyBytes);
        if (stream == null)
            return "";
        using var reader = new StreamReader(stream, utf8);
        return reader.ReadToEnd();
    }

    /// <summary>Returns null for an empty text.</summary>
    public static Stream? DecryptToStream(string? cryptedString, byte[] keyBytes)
    {
        if (string.IsNullOrEmpty(cryptedString))
            return null;
        var source = new MemoryStream(Convert.FromBase64String(cryptedString));
        using var des = Cipher(keyBytes);
        // Decryption happens as the caller reads, so bad padding throws there, whereas malformed
        // Base64 already throws above. The caller disposes the stream.
        return new CryptoStream(source, des.CreateDecryptor(), CryptoStreamMode.Read);
    }

    public static string? Base64Encode(string? srcStr) => TryConvert(srcStr,
        static text => Convert.ToBase64String(utf8.GetBytes(text)));

    public static string? Base64Decode(string? srcStr) => TryConvert(srcStr,
        static text => GetUtf8StringFromByteBuffer(Convert.FromBase64String(text)));

    public static string GetUtf8StringFromByteBuffer(byte[]? buffer) =>
        GetUtf8StringFromByteBuffer(buffer, 0, buffer?.Length ?? 0, buffer?.Length ?? 0);

    /// <summary>Returns the text up to the first zero.</summary>
    public static string GetUtf8StringFromByteBuffer(byte[]? buffer, int fromIndex, int count, int bufferSize)
    {
        if (buffer == null)
            return "";
        if (fromIndex >= bufferSize)
        {
            Log.Error("fromIndex over flow.");
            return "";
        }
        // With fromIndex 4, count 10 and bufferSize 8, only 4 bytes are read.
        return ShrinkString(utf8.GetString(buffer, fromIndex, Math.Min(bufferSize - fromIndex, count)));
    }

    public static string ShrinkString(string str)
    {
        int end = str.IndexOf('\0');
        return end < 0 ? str : str[..end];
    }

    static DES Cipher(byte[] key)
    {
        // CreateDecryptor reads these settings, while EncryptCbc gets the vector as an argument
        // and defaults to PKCS7, so a change here must keep both matching.
        var des = DES.Create();
        (des.Mode, des.Padding, des.Key, des.IV) = (CipherMode.CBC, PaddingMode.PKCS7, key, key);
        return des;
    }

    /// <summary>Returns the text unchanged if it can't be converted.</summary>
    static string? TryConvert(string? text, Func<string, string> convert)
    {
        try
        {
            return convert(text!);
        }
        catch (Exception e) when (e is FormatException or ArgumentException)
        {
            Log.Error("A Base64 text can't be converted", e);
            return text;
        }
    }
}
