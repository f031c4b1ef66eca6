using System.Text.Json;
using Engine;

namespace GKMap;

/// <summary>The setting for the folder with the authors' files.</summary>
public sealed class GKMapBasicSettings
{
    public GKMapBasicSettingsBase mapBasicSettingBase = new();

    GKMapBasicSettings()
    {
        Folder = Path.Combine(Folders.Persistent, "Tools");
        string file = Path.Combine(Folder, "Settings", "GKMapBasicSettings.json");
        try
        {
            if (File.Exists(file))
                SavedObject.Read(File.ReadAllText(file), this);
            if (mapBasicSettingBase.RootPath.Length > 0)
                Folder = Path.GetFullPath(mapBasicSettingBase.RootPath, Folder);
        }
        catch (Exception e) when (e is JsonException or IOException or UnauthorizedAccessException or ArgumentException)
        {
            Log.Error($"\"{file}\" can't be read, so the authors' files are in \"{Folder}\"", e);
        }
    }

    internal string Folder { get; }
}

public sealed class GKMapBasicSettingsBase
{
    /// <summary>Empty for the default folder. Otherwise absolute, or relative to the default folder.</summary>
    public string RootPath = "";
}
