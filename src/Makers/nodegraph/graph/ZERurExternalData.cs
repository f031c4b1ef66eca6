using Engine;
using Engine.Assets;
using Game;

namespace ZERur;

/// <summary>A file with a graph.</summary>
public sealed class ZERurExternalData
{
    public string name = "";
    public ZERurData? data;

    /// <returns>Null when the game's resources hold no such graph; the log says why.</returns>
    public static ZERurExternalData? Load(string path)
    {
        if (RM.GetInstance().LoadResource<DataAsset>(path, 1) is not { } file)
            return null;
        var graph = new ZERurData();
        SavedObject.Read(file.Text, graph);
        return new ZERurExternalData { name = Path.GetFileNameWithoutExtension(path), data = graph };
    }
}
