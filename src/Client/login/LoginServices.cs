namespace Game;

/// <summary>
/// The login services that the game knows, as base addresses such as "https://login.example.org:38080". Whoever builds or
/// starts the game sets them.
/// </summary>
public static class LoginServices
{
    /// <summary>The one that players use.</summary>
    public static string Public { get; set; } = "";

    public static string Development { get; set; } = "";

    public static string SecondDevelopment { get; set; } = "";

    /// <summary>Sent as token and password by who has neither.</summary>
    public static string Placeholder { get; set; } = "96817";
}
