using System.Text.Json;
using Tovrin;

namespace Game;

/// <summary>Something that stands in the world, whether the player is near or not.</summary>
[ForScripts]
public sealed record MinimapNode(string Prefab, uint ID, float X, float Z)
{
    /// <summary>One of the people whom the tables know.</summary>
    public bool IsNPC => DBManager.Getinstance().GetResnpcscriptList().IsNpc(Prefab);
}

/// <summary>All that the server has told of the whole world at once.</summary>
[ForScripts]
public static class MiniMapManager
{
    static readonly List<MinimapNode> data = [];

    /// <summary>By what they are drawn as; the last one counts.</summary>
    static readonly Dictionary<string, MinimapNode> peopleByName = [];

    public static IReadOnlyList<MinimapNode> Data => data;

    /// <summary>Where one of the people stands, by what he is drawn as.</summary>
    public static MinimapNode? FindNPC(string prefab) => peopleByName.GetValueOrDefault(prefab);

    /// <summary>A damaged notice changes nothing.</summary>
    public static void OnServer_WorldEntsInfo_Ntf(Server_WorldEntsInfo_Ntf message)
    {
        byte[] text = DBResourceSys.Decompress(message.DWorlddata.ToByteArray());
        if (text.Length == 0)
        {
            OnSceneChanged();
            return;
        }
        using var world = JsonDocument.Parse(text);
        var told = (from kind in world.RootElement.EnumerateObject()
            from thing in kind.Value.EnumerateArray()
            select new MinimapNode(kind.Name, (uint)Number(thing, "id"), (float)Number(thing, "x"), (float)Number(thing, "z"))).ToList();
        OnSceneChanged();
        data.AddRange(told);
        foreach (var node in told)
        {
            if (node.IsNPC)
                peopleByName[node.Prefab] = node;
        }
        GameEvents.MinimapGenerate.Raise();
    }

    public static void OnSceneChanged()
    {
        data.Clear();
        peopleByName.Clear();
    }

    static double Number(JsonElement thing, string name) => thing.TryGetProperty(name, out var value) ? value.GetDouble() : 0;
}
