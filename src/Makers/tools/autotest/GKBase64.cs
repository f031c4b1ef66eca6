/*
 * Writes and reads text files, optionally encrypted. Writing turns the text into UTF-8, then AES
 * ciphertext, then Base64; reading reverses these steps. The file doesn't record whether it is
 * encrypted, so a reader must pass the same encipher value as the writer.
 */
using System.Security.Cryptography;
using System.Text;
using Engine;

namespace Game;

/// <summary>Reads and writes text files, optionally encrypted, because recordings can contain what testers have typed.</summary>
public sealed class GKBase64 : GKSingleton<GKBase64>
{
    /// <summary>
    /// 32 ASCII characters give 32 bytes, which selects AES-256. Text encrypted with one key can't
    /// be read with another.
    /// </summary>
    static readonly byte[] key = Encoding.UTF8.GetBytes("60514093716250948136057319460582");

    /// <param name="folder">Created if it doesn't exist.</param>
    public void CreateTextFile(string folder, string file, string text, bool encipher)
    {
        Directory.CreateDirectory(folder);
        CreateTextFile(file, text, encipher);
    }

    public void CreateTextFile(string file, string text, bool encipher) =>
        SafeFile.Write(file, Encoding.UTF8.GetBytes(encipher ? Encrypt(text) : text));

    public string LoadTextFile(string file, bool encipher)
    {
        string text = File.ReadAllText(file);
        return encipher ? Decrypt(text) : text;
    }

    /// <summary>
    /// PKCS7 adds at least one byte, so 16 bytes of text become 32 encrypted bytes and 44 Base64
    /// characters.
    /// </summary>
    public string Encrypt(string text)
    {
        using var aes = CreateAes();
        return Convert.ToBase64String(aes.EncryptEcb(Encoding.UTF8.GetBytes(text), PaddingMode.PKCS7));
    }

    public string Decrypt(string text)
    {
        using var aes = CreateAes();
        return Encoding.UTF8.GetString(aes.DecryptEcb(Convert.FromBase64String(text), PaddingMode.PKCS7));
    }

    static Aes CreateAes()
    {
        var aes = Aes.Create();
        aes.Key = key;
        return aes;
    }
}
