using System.Text.Json;
using System.Text.Json.Nodes;
using Engine;

namespace Game;

/// <summary>The data of the platform on this computer, which is read from a file.</summary>
[NotReplaceable]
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
}

/// <summary>A category of the server directory, or an address in the category before it.</summary>
[NotReplaceable]
public sealed class LocalDirectoryEntry
{
    public string Name { get; set; } = "";

    /// <summary>Null for a category. Empty for the login service with which the game was started.</summary>
    public string? Url { get; set; }

    /// <summary>The game version that uses this address, such as "1.11". Empty for all versions.</summary>
    public string Version { get; set; } = "";
}
