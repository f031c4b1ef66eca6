using System.Text.Json;
using System.Text.Json.Nodes;
using Engine;

namespace Game;

/// <summary>What the platform of this machine tells players, in the file that says it.</summary>
[NotReplaceable]
public sealed class LocalPlatform
{
    /// <summary>Beside the packed content.</summary>
    public const string FileName = "platform.json";

    /// <summary>How the platform names this game.</summary>
    public string GameId { get; set; } = "";

    /// <summary>The number of the country that players are said to be in, and its two letters.</summary>
    public string Region { get; set; } = "";

    public string Country { get; set; } = "";

    /// <summary>Who is so old is grown up.</summary>
    public int AdultAge { get; set; } = 18;

    /// <summary>By their keys.</summary>
    public Dictionary<string, string> Settings { get; set; } = [];

    /// <summary>As <see cref="OZRINoticeInfo"/> reads them.</summary>
    public List<JsonObject> Notices { get; set; } = [];

    /// <summary>The trees of the directory, by their numbers.</summary>
    public Dictionary<int, List<LocalDirectoryEntry>> Directory { get; set; } = [];

    /// <summary>A platform that has nothing to say when the file is missing or damaged.</summary>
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

/// <summary>A heading of the directory, or an address below one.</summary>
[NotReplaceable]
public sealed class LocalDirectoryEntry
{
    public string Name { get; set; } = "";

    /// <summary>None for a heading; empty for the login service that this game was started with.</summary>
    public string? Url { get; set; }

    /// <summary>The version of the game that it is for, as in "1.11"; empty for all.</summary>
    public string Version { get; set; } = "";
}
