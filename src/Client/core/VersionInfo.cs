using Engine;

namespace Game;

/// <summary>The versions and channels that the program names itself with to the services around it.</summary>
[ForScripts]
public static class VersionInfo
{
    public const string PlatformName = "Corvel";
    public const string SVNRevision = "8";
    public const string BuildDate = "06181639";
    public const string AppVersion = "1.11.0.0";
    public const string DllVersion = "0.0.5.8";
    public const string ResVersion = "0.0.5.8";
    public const long ZephyxGameId = 520146937;
    public const string ZephyxChannelId = "3159";
    public const string ZephyxTestChannelId = "3159";
    public const string QuarvChannelId = "3";
    public const string BuildChannelId = "5";
    public const uint GulpenChannelId = 1080;

    /// <summary>That of the program which was installed last.</summary>
    internal static string CurrentApp
    {
        get => Preferences.GetText("CurrAppVersion", AppVersion);
        set => Preferences.Set("CurrAppVersion", value);
    }

    /// <summary>That of the content, which updates bring.</summary>
    internal static string CurrentResources
    {
        get => Preferences.GetText("CurrResVersion", ResVersion);
        set => Preferences.Set("CurrResVersion", value);
    }
}
