using System.Text.Json.Nodes;
using Game;

namespace GKMap;

/// <summary>Applies an entry of a list, for example a buff. Only servers can do that, so test runs just report the entry.</summary>
public abstract class ConfigEventHandler(string type, string list) : EventHandlerBase(type), IMigrated
{
    /// <summary>The id of the entry.</summary>
    protected abstract string Id { get; }

    public override void Implement(EventKey eventKey) =>
        GKMapManager.Instance.Report(GKMapConfigData.configs[list].GetItem(Id) == null ? $"There is no {list} \"{Id}\"" : $"{list}: {Id}");

    /// <summary>Older files contain only the entry's id. Now, the id is in an object that is named after the list.</summary>
    public void Migrate(JsonObject saved)
    {
        if (saved["id"] is { } id)
            saved.TryAdd(list, new JsonObject { ["id"] = id.DeepClone() });
    }
}
