namespace Game;

/// <summary>
/// The servers that updates come from, as host and port such as "updates.example.org:443". They are set when the game is built or
/// started. Without a server, there are no updates.
/// </summary>
[NotReplaceable]
public static class UpdateServices
{
    public static string Release { get; set; } = "";

    /// <summary>The server for testers, who get new versions first.</summary>
    public static string PreRelease { get; set; } = "";

    /// <summary>
    /// The address of a folder with newer files of the community panel. Without an address, the packaged files are used.
    /// </summary>
    public static string Community { get; set; } = "";

    public static string Current => PlatformManager.Instance.isPreRelease ? PreRelease : Release;

    /// <summary>Allows HTTP, for a service on the same machine. Other services need HTTPS, because downloaded scripts are run.</summary>
    public static bool PlainHttp { get; set; }

    /// <summary>How long a server may send nothing.</summary>
    public static TimeSpan ResponseTimeout { get; set; } = TimeSpan.FromSeconds(15);

    public static string UrlOf(string host) => (PlainHttp ? "http://" : "https://") + host;

    /// <param name="file">The path within the folder.</param>
    public static string UrlOf(string folder, string file) =>
        $"{folder}/{string.Join('/', file.Split('/').Select(Uri.EscapeDataString))}";
}
