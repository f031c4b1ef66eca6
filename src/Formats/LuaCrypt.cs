using System.Text;

namespace Game;

/// <summary>
/// Obfuscates the scripts of the community panel. The packer and the game need the same key.
/// </summary>
[NotReplaceable]
public static class LuaCrypt
{
    /// <summary>Must be ASCII. Otherwise, some texts couldn't be restored.</summary>
    static readonly string encryptKey = AppContext.GetData("PanelScriptKey") as string
        ?? throw new InvalidOperationException("The build has set no key for the panel's scripts");

    public static string Encrypt(string text) => Convert.ToBase64String(Encoding.UTF8.GetBytes(Xor(text)));

    /// <exception cref="FormatException">The text isn't encrypted.</exception>
    public static string Decrypt(string text) => Xor(Encoding.UTF8.GetString(Convert.FromBase64String(text)));

    static string Xor(string text) => string.Create(text.Length, text, static (result, text) =>
    {
        for (int i = 0; i < text.Length; i++)
            result[i] = (char)(text[i] ^ encryptKey[i % encryptKey.Length]);
    });
}
