/*
 * Holds channel names as constants, which PlatformManager.GetGameAppId matches exactly, including
 * case: "Google" gives "GG", but "google" gives the fallback "255", as does Murmex.
 */
namespace Game;

/// <summary>The names of login platforms and analytics services.</summary>
[ForScripts]
public static class PlatformChannel
{
    public const string OZRI = "OZRI";
    public const string Murmex = "Murmex";
    public const string XJ = "XJ";
    public const string AppsFlyer = "AppsFlyer";
    public const string Firebase = "Firebase";
    public const string Facebook = "Facebook";
    public const string Twitter = "Twitter";
    public const string Google = "Google";
    public const string Guest = "Guest";
    public const string Apple = "Apple";
}
