namespace Game;

/// <summary>
/// Where updates come from, as host and port such as "updates.example.org:443". Whoever builds or starts the game sets them;
/// without one there is never anything new.
/// </summary>
[NotReplaceable]
public static class UpdateServices
{
    public static string Release { get; set; } = "";

    /// <summary>What testers get before all others.</summary>
    public static string PreRelease { get; set; } = "";

    /// <summary>The web address of a folder with newer files for the players' community; without one it keeps those of the game.</summary>
    public static string Community { get; set; } = "";

    public static string Current => PlatformManager.Instance.isPreRelease ? PreRelease : Release;

    /// <summary>For a service on the same machine. All others have to prove who they are, as what they send is run.</summary>
    public static bool PlainHttp { get; set; }

    /// <summary>How long a server may say nothing.</summary>
    public static TimeSpan Patience { get; set; } = TimeSpan.FromSeconds(15);

    public static string UrlOf(string host) => (PlainHttp ? "http://" : "https://") + host;

    /// <param name="file">Its name below the folder.</param>
    public static string UrlOf(string folder, string file) =>
        $"{folder}/{string.Join('/', file.Split('/').Select(Uri.EscapeDataString))}";
}
