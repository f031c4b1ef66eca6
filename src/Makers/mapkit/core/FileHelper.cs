using System.Text;
using Engine;
using Engine.Assets;
using Game;

namespace GKMap;

/// <summary>The files of authors. If an author has no file of their own, the game's file with the same path is read.</summary>
public static class FileHelper
{
    // These paths are relative to the authors' folder.
    public const string CLIENT_DATA_PATH = "Export/Client/";
    public const string SERVER_DATA_PATH = "Export/Server/";
    public const string CONFIG_DATA_PATH = "Export/Config/";
    public const string MAP_GENERATOR_CONFIG_PATH = "Data/Configs/";
    public const string PRESET_DATA_PATH = "Data/Presets/";

    /// <summary>A folder in the game's resources.</summary>
    public const string MODULE_PREFAB_PATH = "Modules/";

    /// <summary>The authors' folder. <see cref="GKMapBasicSettings"/> can change it.</summary>
    public static string RootPath => Singletons.Get<GKMapBasicSettings>().Folder;

    public static string ClientDataPath => Path.Combine(RootPath, CLIENT_DATA_PATH);

    public static string ServerDataPath => Path.Combine(RootPath, SERVER_DATA_PATH);

    public static string ConfigDataPath => Path.Combine(RootPath, CONFIG_DATA_PATH);

    public static string DataPresetPath => Path.Combine(RootPath, PRESET_DATA_PATH);

    /// <returns>Null if there is no such template.</returns>
    public static ObjectTemplate? GetModulePrefab(string name)
    {
        string path = $"{MODULE_PREFAB_PATH}{name}.prefab";
        var resources = RM.GetInstance();
        return resources.CheckResExists(path.ToLowerInvariant()) ? resources.LoadResource<ObjectTemplate>(path, refCount: 1) : null;
    }

    /// <summary>Reads a list's JSON file.</summary>
    /// <returns>Null if there is no such file.</returns>
    public static string? GetConfig(string name) => Read(PathOfConfig(name)) is { } file ? Encoding.UTF8.GetString(file) : null;

    /// <inheritdoc cref="Write"/>
    public static bool SaveMapGenerateConfig(string name, string content) => Write(PathOfConfig(name), Encoding.UTF8.GetBytes(content));

    /// <param name="path">Relative to the authors' folder, or the path of a resource.</param>
    /// <returns>Null if there is no such file.</returns>
    public static byte[]? Read(string path)
    {
        if (Folders.Inside(RootPath, path) is { } own && File.Exists(own))
            return File.ReadAllBytes(own);
        var resources = RM.GetInstance();
        return resources.CheckResExists(path.ToLowerInvariant()) ? resources.LoadResource<DataAsset>(path, refCount: 1)?.Bytes : null;
    }

    /// <returns>False if the file can't be written. An error is logged.</returns>
    public static bool Write(string path, ReadOnlySpan<byte> content)
    {
        try
        {
            SafeFile.Write(Folders.Inside(RootPath, path) ?? throw new IOException("The path leads out of the authors' folder"), content);
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"\"{path}\" can't be saved", e);
            return false;
        }
    }

    static string PathOfConfig(string name) => $"{MAP_GENERATOR_CONFIG_PATH}{name}.json";
}
