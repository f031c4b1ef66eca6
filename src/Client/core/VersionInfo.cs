using Engine;

namespace Game;

/// <summary>The versions and channel ids that the client reports to other services.</summary>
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

    /// <summary>The version of the program that was installed last.</summary>
    internal static string CurrentApp
    {
        get => Preferences.GetText("CurrAppVersion", AppVersion);
        set => Preferences.Set("CurrAppVersion", value);
    }

    /// <summary>The version of the content, which changes with updates.</summary>
    internal static string CurrentResources
    {
        get => Preferences.GetText("CurrResVersion", ResVersion);
        set => Preferences.Set("CurrResVersion", value);
    }
}
