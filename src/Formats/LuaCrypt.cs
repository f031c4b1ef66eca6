using System.Text;

namespace Game;

/// <summary>
/// Scrambles the scripts of the community's panel, so that they aren't read by chance. The packer and the game need the same key.
/// </summary>
[NotReplaceable]
public static class LuaCrypt
{
    /// <summary>In ASCII, or a text would not survive.</summary>
    static readonly string encryptKey = AppContext.GetData("PanelScriptKey") as string
        ?? throw new InvalidOperationException("The build has set no key for the panel's scripts");

    public static string Encrypt(string text) => Convert.ToBase64String(Encoding.UTF8.GetBytes(Cross(text)));

    /// <exception cref="FormatException">It isn't scrambled.</exception>
    public static string Decrypt(string text) => Cross(Encoding.UTF8.GetString(Convert.FromBase64String(text)));

    static string Cross(string text) => string.Create(text.Length, text, static (crossed, text) =>
    {
        for (int i = 0; i < text.Length; i++)
            crossed[i] = (char)(text[i] ^ encryptKey[i % encryptKey.Length]);
    });
}
