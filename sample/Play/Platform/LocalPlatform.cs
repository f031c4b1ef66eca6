using System.Diagnostics;
using System.Text.Json;
using System.Text.Json.Nodes;
using Engine;
using Game;

namespace Play;

/// <summary>The data of the platform on this computer, which is read from a file.</summary>
public sealed class LocalPlatform
{
    /// <summary>The file is next to the packed content.</summary>
    public const string FileName = "platform.json";

    /// <summary>The platform's id of this game.</summary>
    public string GameId { get; set; } = "";

    /// <summary>The numeric code of the country in which players are.</summary>
    public string Region { get; set; } = "";

    /// <summary>The same country's code with two letters.</summary>
    public string Country { get; set; } = "";

    /// <summary>The age at which players are adults.</summary>
    public int AdultAge { get; set; } = 18;

    public Dictionary<string, string> Settings { get; set; } = [];

    /// <summary>In the format of <see cref="OZRINoticeInfo"/>.</summary>
    public List<JsonObject> Notices { get; set; } = [];

    /// <summary>The trees of the server directory, by id.</summary>
    public Dictionary<int, List<LocalDirectoryEntry>> Directory { get; set; } = [];

    /// <param name="browser">Opens web pages outside the game.</param>
    public BasePlatform Open(Action<Uri>? browser = null)
    {
        var core = new LocalCore(this, static () => LoginServices.Public);
        new Zephyx(core).Initialize(InitializeInfo.OfThisGame);
        return new OzriPlatform(GameId, new LocalAdapter(this, browser ?? OpenBrowser), new Qdir(core));
    }

    /// <summary>Returns an empty platform if the file is missing or damaged.</summary>
    public static LocalPlatform Read()
    {
        string file = Path.Combine(Folders.Packaged, FileName);
        try
        {
            return Json.Read<LocalPlatform>(File.ReadAllText(file)) ?? new LocalPlatform();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or JsonException)
        {
            Log.Error($"{file} can't be read, so there are no notices: {e.Message}");
            return new LocalPlatform();
        }
    }

    static void OpenBrowser(Uri page) => Process.Start(new ProcessStartInfo(page.AbsoluteUri) { UseShellExecute = true })?.Dispose();
}

/// <summary>A category of the server directory, or an address in the category before it.</summary>
public sealed class LocalDirectoryEntry
{
    public string Name { get; set; } = "";

    /// <summary>Null for a category. Empty for the login service with which the game was started.</summary>
    public string? Url { get; set; }

    /// <summary>The game version that uses this address, such as "1.11". Empty for all versions.</summary>
    public string Version { get; set; } = "";
}
