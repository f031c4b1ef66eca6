using Engine;
using Engine.Assets;

namespace Play;

/// <summary>Lets the sample servers read the maps that the client is delivered with, as they know nothing of its files.</summary>
public static class PackedMaps
{
    const string Bundle = "map/1000";

    /// <param name="file">As "valley.json".</param>
    public static byte[] Read(string file)
    {
        using var bundle = BundleFile.Open(Path.Combine(Folders.Packaged, Bundle));
        return bundle.Read(bundle.Entries[$"assets/data/{Bundle}/save/{file}"]);
    }
}
