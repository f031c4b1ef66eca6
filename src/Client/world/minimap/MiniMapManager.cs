using System.Text.Json;
using Tovrin;

namespace Game;

/// <summary>Something that stands in the world, whether the player is near or not.</summary>
[ForScripts]
public sealed record MinimapNode(string Prefab, uint ID, float X, float Z);

/// <summary>All that the server has told of the whole world at once.</summary>
[ForScripts]
public static class MiniMapManager
{
    static readonly List<MinimapNode> data = [];

    public static IReadOnlyList<MinimapNode> Data => data;

    /// <summary>Where somebody stands, by what they are drawn as. The last one counts.</summary>
    public static MinimapNode? FindNPC(string prefab) => data.FindLast(thing => thing.Prefab == prefab);

    public static void OnServer_WorldEntsInfo_Ntf(Server_WorldEntsInfo_Ntf message)
    {
        OnSceneChanged();
        byte[] text = DBResourceSys.Decompress(message.DWorlddata.ToByteArray());
        if (text.Length == 0)
            return;
        using var world = JsonDocument.Parse(text);
        foreach (var kind in world.RootElement.EnumerateObject())
        {
            foreach (var thing in kind.Value.EnumerateArray())
                data.Add(new MinimapNode(kind.Name, (uint)Number(thing, "id"), (float)Number(thing, "x"), (float)Number(thing, "z")));
        }
        GameEvents.MinimapGenerate.Raise();
    }

    public static void OnSceneChanged() => data.Clear();

    static double Number(JsonElement thing, string name) => thing.TryGetProperty(name, out var value) ? value.GetDouble() : 0;
}
