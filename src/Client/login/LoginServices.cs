namespace Game;

/// <summary>
/// The base addresses of the login services, such as "https://login.example.org:38080". They are set by the build or at the start.
/// </summary>
public static class LoginServices
{
    /// <summary>The service for players.</summary>
    public static string Public { get; set; } = "";

    public static string Development { get; set; } = "";

    public static string SecondDevelopment { get; set; } = "";

    /// <summary>The token and password of clients that have neither.</summary>
    public static string Placeholder { get; set; } = "96817";
}
