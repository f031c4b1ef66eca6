/*
 * Binds the Crypt methods to the key from GameApp, which is fetched on each call and must yield
 * eight bytes, because Crypt uses it as key and vector.
 */
using System.Text;

namespace Game;

/// <summary>Utilities for scripts.</summary>
public static partial class UtilFunc
{
    static byte[] ScriptKey => Encoding.ASCII.GetBytes(GameApp.GetCryptKey());

    public static string EncodeString(string? src) => Crypt.Encrypt(src, ScriptKey);

    public static string DecodeString(string? src) => Crypt.Decrypt(src, ScriptKey);

    public static Stream? DecodeStringToStream(string? src) => Crypt.DecryptToStream(src, ScriptKey);

    public static string DecodeText(string? src) => DecodeString(src);
}
