using Tovrin;

namespace Game;

// Texts that the server sends in all languages at once.
public sealed partial class GTovrinProtocolImpl
{
    static readonly Dictionary<string, Server_DoConfigLocalLanguageReq> lanServer = [];

    public static IEnumerable<string> ServerTextKeys => lanServer.Keys;

    /// <returns>A text from the server in the current language, or an empty string.</returns>
    public static string GetCurLanById(string key)
    {
        if (!lanServer.TryGetValue(key, out var text))
            return "";
        string language = LanguageManager.Instance.CurLanguageCode;
        return text.LanguageList.FirstOrDefault(local => local.Language == language)?.Text ?? "";
    }

    protected override void ON_Server_DoConfigLocalLanguageReq(Server_DoConfigLocalLanguageReq message)
    {
        string key = LanguageManager.GetServerKey(message.ConfigId);
        if (lanServer.TryGetValue(key, out var replaced))
            replaced.PushToPool();
        lanServer[key] = message.Clone();
        LanguageManager.Instance.AddNewServerItem(key);
    }
}
