using System.Globalization;
using Engine;

namespace Game;

/// <summary>As whom the player is known to the service that carries voices.</summary>
[ForScripts]
[NotReplaceable]
public static class UserConfig
{
    const int Fluent = 1;

    /// <summary>Of the apps that the service knows.</summary>
    static readonly Dictionary<string, string> keys = new()
    {
        ["1769382250"] = Preferences.GetText("VoiceKey1769382250", "Hq4vYt9WmZcK2xPd"),
        ["1692813357"] = Preferences.GetText("VoiceKey1692813357", "Ug7KsE3nJw8RbfTa"),
    };

    static string userId = "";
    static string roomId = "";

    /// <summary>By which the service knows the game.</summary>
    public static string APPID { get; } = Preferences.GetText("VoiceAppId", "1692813357");

    /// <summary>Of an app that isn't among those.</summary>
    internal static string AUTHKEY { get; } = Preferences.GetText("VoiceAuthKey", "Ug7KsE3nJw8RbfTa");

    public static string GetUserID() => userId;

    public static void SetUserID(string id) => userId = id;

    /// <summary>A room that scripts remember.</summary>
    public static string GetRoomID() => roomId;

    /// <inheritdoc cref="GetRoomID"/>
    public static void SetRoomID(string id) => roomId = id;

    /// <returns>1: voices come quickly; 2 and 3: they sound better.</returns>
    public static int GetRoomType() => Preferences.GetInt("RoomType", Fluent);

    /// <summary>Scripts may ask for it, but which type it is the player's preferences say alone.</summary>
    public static void SetRoomType(int type) { }

    /// <summary>Proves to the service that the player may come.</summary>
    /// <param name="roomId">None: he may speak messages.</param>
    /// <param name="key">Counts for apps that the service doesn't know by itself.</param>
    public static byte[] GetAuthBuffer(string appId, string userId, string? roomId, string key)
    {
        int.TryParse(appId, CultureInfo.InvariantCulture, out int app);
        return BVXAuthBuffer.GenAuthBuffer(app, roomId, userId, keys.GetValueOrDefault(appId, key));
    }
}
