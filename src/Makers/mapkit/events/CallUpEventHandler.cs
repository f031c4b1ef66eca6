using System.Text.Json.Nodes;
using Game;

namespace GKMap;

/// <summary>Calls up an entry of a list. Only servers can do what it says, so whoever tries the map out is told.</summary>
public abstract class CallUpEventHandler(string type, string list) : EventHandlerBase(type), ISavedOtherwise
{
    /// <summary>The entry's.</summary>
    protected abstract string Id { get; }

    public override void Implement(EventKey eventKey) =>
        GKMapManager.Instance.Tell(GKMapConfigData.configs[list].GetItem(Id) == null ? $"{list} \"{Id}\"?" : $"{list}: {Id}");

    /// <summary>Of the entry there was only the id. Its field is named as the list.</summary>
    public void Renew(JsonObject saved)
    {
        if (saved["id"] is { } id)
            saved.TryAdd(list, new JsonObject { ["id"] = id.DeepClone() });
    }
}
