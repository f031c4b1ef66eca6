using System.Text;
using Engine;
using GKMap;

namespace ZERur;

/// <summary>A file with a graph.</summary>
public sealed class ZERurExternalData
{
    public string name = "";
    public ZERurData? data;

    /// <returns>Null when neither makers nor the game have such a graph.</returns>
    public static ZERurExternalData? Load(string path)
    {
        if (FileHelper.Read(path) is not { } file)
            return null;
        var graph = new ZERurData();
        SavedObject.Read(Encoding.UTF8.GetString(file), graph);
        return new ZERurExternalData { name = Path.GetFileNameWithoutExtension(path), data = graph };
    }
}
