using System.Text.Json;
using Game;
using Tovrin;

namespace Minimap;

/// <summary>An entity anywhere in the world, whether or not the player is near.</summary>
[ForScripts]
public sealed record MinimapNode(string Prefab, uint ID, float X, float Z)
{
    public bool IsNPC => DBManager.Getinstance().GetResnpcscriptList().IsNpc(Prefab);
}

/// <summary>The entities of the whole world, as the server listed them last.</summary>
[ForScripts]
public sealed class MiniMapManager
{
    static readonly List<MinimapNode> data = [];

    /// <summary>The NPCs by their prefab. If several have the same prefab, only the last one is here.</summary>
    static readonly Dictionary<string, MinimapNode> npcs = [];

    MiniMapManager() { }

    /// <summary>For scripts that call the manager through its object.</summary>
    public static MiniMapManager instance { get; } = new();

    public static IReadOnlyList<MinimapNode> Data => data;

    public static MinimapNode? FindNPC(string prefab) => npcs.GetValueOrDefault(prefab);

    /// <summary>A damaged message changes nothing.</summary>
    public static void OnServer_WorldEntsInfo_Ntf(Server_WorldEntsInfo_Ntf message)
    {
        byte[] text = DBResourceSys.Decompress(message.DWorlddata.ToByteArray());
        if (text.Length == 0)
        {
            OnSceneChanged();
            return;
        }
        using var world = JsonDocument.Parse(text);
        var nodes = (from kind in world.RootElement.EnumerateObject()
            from entity in kind.Value.EnumerateArray()
            select new MinimapNode(kind.Name, (uint)Number(entity, "id"), (float)Number(entity, "x"), (float)Number(entity, "z"))).ToList();
        OnSceneChanged();
        data.AddRange(nodes);
        foreach (var node in nodes)
        {
            if (node.IsNPC)
                npcs[node.Prefab] = node;
        }
        GameEvents.MinimapGenerate.Raise();
    }

    public static void OnSceneChanged()
    {
        data.Clear();
        npcs.Clear();
    }

    static double Number(JsonElement entity, string name) => entity.TryGetProperty(name, out var value) ? value.GetDouble() : 0;
}
