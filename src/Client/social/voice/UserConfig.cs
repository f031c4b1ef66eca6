using System.Globalization;
using Engine;

namespace Game;

/// <summary>The player's account at the voice service.</summary>
[ForScripts]
[NotReplaceable]
public static class UserConfig
{
    const int LowDelay = 1;

    /// <summary>The keys of known apps.</summary>
    static readonly Dictionary<string, string> keys = new()
    {
        ["1769382250"] = Preferences.GetText("VoiceKey1769382250", "Hq4vYt9WmZcK2xPd"),
        ["1692813357"] = Preferences.GetText("VoiceKey1692813357", "Ug7KsE3nJw8RbfTa"),
    };

    static string userId = "";
    static string roomId = "";

    /// <summary>The game's id at the service.</summary>
    public static string APPID { get; } = Preferences.GetText("VoiceAppId", "1692813357");

    /// <summary>The key for all other apps.</summary>
    internal static string AUTHKEY { get; } = Preferences.GetText("VoiceAuthKey", "Ug7KsE3nJw8RbfTa");

    public static string GetUserID() => userId;

    public static void SetUserID(string id) => userId = id;

    /// <summary>A room id that scripts can store.</summary>
    public static string GetRoomID() => roomId;

    /// <inheritdoc cref="GetRoomID"/>
    public static void SetRoomID(string id) => roomId = id;

    /// <returns>An <see cref="IXQFRoomType"/>.</returns>
    public static int GetRoomType() => Preferences.GetInt("RoomType", LowDelay);

    /// <summary>Does nothing, because the player's preferences determine the type.</summary>
    public static void SetRoomType(int type) { }

    /// <summary>Creates the token that lets the player into a room.</summary>
    /// <param name="roomId">Null for voice messages.</param>
    /// <param name="key">Only used for unknown apps.</param>
    public static byte[] GetAuthBuffer(string appId, string userId, string? roomId, string key)
    {
        int.TryParse(appId, CultureInfo.InvariantCulture, out int app);
        return BVXAuthBuffer.GenAuthBuffer(app, roomId, userId, keys.GetValueOrDefault(appId, key));
    }
}
