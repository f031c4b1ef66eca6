using Engine;
using Engine.Assets;
using Game;

namespace GKMap;

/// <summary>The files that makers work on. Where they have none of their own, the one that the game brings is read.</summary>
public static class FileHelper
{
    /// <summary>Makers may have chosen another one, in a file in the usual place.</summary>
    public static string RootPath => Singletons.Get<GKMapBasicSettings>().Folder;

    /// <param name="path">Below the makers' folder, or that of a resource.</param>
    /// <returns>Null when there is no such file.</returns>
    public static byte[]? Read(string path)
    {
        if (Folders.Inside(RootPath, path) is { } own && File.Exists(own))
            return File.ReadAllBytes(own);
        var resources = RM.GetInstance();
        return resources.CheckResExists(path.ToLowerInvariant()) ? resources.LoadResource<DataAsset>(path, 1)?.Bytes : null;
    }

    /// <returns>False, and a line in the log, when it can't be written.</returns>
    public static bool Write(string path, ReadOnlySpan<byte> content)
    {
        try
        {
            SafeFile.Write(Folders.Inside(RootPath, path) ?? throw new IOException("That is no place for a file"), content);
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"\"{path}\" can't be saved", e);
            return false;
        }
    }
}
