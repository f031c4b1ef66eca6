/*
 * Keeps these names in one place so that callers share a spelling; each value equals the name of
 * its constant. As constants, they are copied into the assemblies that use them, which must be
 * rebuilt after a change.
 */
namespace Game;

/// <summary>The platform's names of login and analytics services.</summary>
[NotReplaceable]
public static class OZRIChannel
{
    public const string OZRI = "OZRI";
    public const string Guest = "Guest";
    public const string CustomAccount = "CustomAccount";
    public const string Facebook = "Facebook";
    public const string GameCenter = "GameCenter";
    public const string Google = "Google";
    public const string Apple = "Apple";
    public const string Line = "Line";
    public const string Twitter = "Twitter";
    public const string PlayFab = "PlayFab";
    public const string Firebase = "Firebase";
    public const string Adjust = "Adjust";
    public const string AppsFlyer = "AppsFlyer";
    public const string Plinx = "Plinx";
    public const string Vorlena = "Vorlena";
}
