using System.Text;
using System.Text.Json;
using Engine;
using GKMap;

namespace ZERur;

/// <summary>A graph and its name.</summary>
public sealed class ZERurExternalData
{
    public string name = "";
    public ZERurData? data;

    /// <returns>Null if the graph doesn't exist or is damaged. Damage is logged as an error.</returns>
    public static ZERurExternalData? Load(string path)
    {
        if (FileHelper.Read(path) is not { } file)
            return null;
        var graph = new ZERurData();
        try
        {
            SavedObject.Read(Encoding.UTF8.GetString(file), graph);
        }
        catch (JsonException e)
        {
            Log.Error($"The graph \"{path}\" can't be loaded", e);
            return null;
        }
        return new ZERurExternalData { name = Path.GetFileNameWithoutExtension(path), data = graph };
    }
}
