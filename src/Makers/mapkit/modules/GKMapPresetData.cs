using System.Text;
using System.Text.Json;
using Engine;

namespace GKMap;

/// <summary>A named group of modules that can be placed repeatedly.</summary>
public sealed class GKMapPresetData
{
    /// <summary>The folder of older versions. Presets are moved from there when they are saved.</summary>
    const string OldFolder = "Presets/";

    public string name = "";
    public string description = "";

    /// <summary>The modules. Their positions are relative to their common centre.</summary>
    public string[] modulesData = [];

    /// <summary>The classes of the modules in <see cref="modulesData"/>.</summary>
    public string[] modulesTypeData = [];

    /// <summary>The names of all saved presets.</summary>
    public static List<string> FindAll()
    {
        var folders = new[] { FileHelper.DataPresetPath, Path.Combine(FileHelper.RootPath, OldFolder) }.Where(Directory.Exists);
        return [.. folders.SelectMany(folder => Directory.EnumerateFiles(folder, "*.json"))
            .Select(file => Path.GetFileNameWithoutExtension(file)).Distinct().Order()];
    }

    /// <returns>Null if there is no such preset. Also null if it can't be read, which is logged as an error.</returns>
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

    /// <returns>False if the file can't be written. An error is logged.</returns>
    public bool Save() =>
        FileHelper.Write(PathOf(FileHelper.PRESET_DATA_PATH, name), Encoding.UTF8.GetBytes(SavedObject.Write(this, indented: false)));

    /// <summary>
    /// Returns an empty path for names that could lead to another folder. They may come from somebody else's map.
    /// </summary>
    static string PathOf(string folder, string name)
    {
        bool plain = name.Length > 0 && !name.Contains('\\') && !name.AsSpan().ContainsAny(Path.GetInvalidFileNameChars());
        return plain ? $"{folder}{name}.json" : "";
    }
}
