using System.Text;
using System.Text.Json;
using Engine;

namespace GKMap;

/// <summary>Modules that are kept together under a name, to be placed again and again.</summary>
public sealed class GKMapPresetData
{
    /// <summary>Where earlier versions kept them. They are read as long as they haven't been saved anew.</summary>
    const string OldFolder = "Presets/";

    public string name = "";
    public string description = "";

    /// <summary>Their places count from the middle of them all.</summary>
    public string[] modulesData = [];

    /// <summary>The class of each text in <see cref="modulesData"/>.</summary>
    public string[] modulesTypeData = [];

    /// <summary>The names of all that makers have saved.</summary>
    public static List<string> FindAll()
    {
        var folders = new[] { FileHelper.DataPresetPath, Path.Combine(FileHelper.RootPath, OldFolder) }.Where(Directory.Exists);
        return [.. folders.SelectMany(folder => Directory.EnumerateFiles(folder, "*.json")).Select(file => Path.GetFileNameWithoutExtension(file)).Distinct().Order()];
    }

    /// <returns>Null when there is no such preset; when it is damaged, the log says so.</returns>
    public static GKMapPresetData? Load(string name)
    {
        try
        {
            if ((FileHelper.Read(PathOf(FileHelper.PRESET_DATA_PATH, name)) ?? FileHelper.Read(PathOf(OldFolder, name))) is not { } file)
                return null;
            var preset = new GKMapPresetData();
            SavedObject.Read(Encoding.UTF8.GetString(file), preset);
            return preset;
        }
        catch (Exception e) when (e is JsonException or IOException or UnauthorizedAccessException)
        {
            Log.Error($"The preset \"{name}\" can't be loaded", e);
            return null;
        }
    }

    /// <returns>False, and a line in the log, when it can't be written.</returns>
    public bool Save() => FileHelper.Write(PathOf(FileHelper.PRESET_DATA_PATH, name), Encoding.UTF8.GetBytes(SavedObject.Write(this, indented: false)));

    /// <summary>Names come from maps of others too, and must not lead out of the folder: then there is no path.</summary>
    static string PathOf(string folder, string name)
    {
        bool plain = name.Length > 0 && !name.Contains('\\') && !name.AsSpan().ContainsAny(Path.GetInvalidFileNameChars());
        return plain ? $"{folder}{name}.json" : "";
    }
}
