using Engine;
using Engine.Assets;

namespace Play;

/// <summary>Reads the client's maps for the sample servers, which don't know its file formats.</summary>
public static class PackedMaps
{
    const string Bundle = "map/1000";

    /// <param name="file">For example "valley.json".</param>
    public static byte[] Read(string file)
    {
        using var bundle = BundleFile.Open(Path.Combine(Folders.Packaged, Bundle));
        return bundle.Read(bundle.Entries[$"assets/data/{Bundle}/save/{file}"]);
    }
}
