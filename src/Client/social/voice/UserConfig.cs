using Engine;

namespace Game;

/// <summary>As whom the player is known to the service that carries voices.</summary>
[ForScripts]
public static class UserConfig
{
    const int Fluent = 1;

    static string userId = "";
    static string roomId = "";

    /// <summary>By which the service knows the game.</summary>
    public static string APPID { get; } = Preferences.GetText("VoiceAppId", "1692813357");

    public static string GetUserID() => userId;

    public static void SetUserID(string id) => userId = id;

    /// <summary>A room that scripts remember.</summary>
    public static string GetRoomID() => roomId;

    /// <inheritdoc cref="GetRoomID"/>
    public static void SetRoomID(string id) => roomId = id;

    /// <returns>1: voices come quickly; 2 and 3: they sound better.</returns>
    public static int GetRoomType() => Preferences.GetInt("RoomType", Fluent);
}
