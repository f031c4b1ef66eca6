using System.Text.Json.Nodes;
using Game;

namespace GKMap;

/// <summary>Triggers an entry of a list. Only servers can do what it describes, so test runs just report it.</summary>
public abstract class ConfigEventHandler(string type, string list) : EventHandlerBase(type), IMigrated
{
    /// <summary>The id of the entry.</summary>
    protected abstract string Id { get; }

    public override void Implement(EventKey eventKey) =>
        GKMapManager.Instance.Report(GKMapConfigData.configs[list].GetItem(Id) == null ? $"There is no {list} \"{Id}\"" : $"{list}: {Id}");

    /// <summary>Older files contain only the entry's id. The field has the name of the list.</summary>
    public void Migrate(JsonObject saved)
    {
        if (saved["id"] is { } id)
            saved.TryAdd(list, new JsonObject { ["id"] = id.DeepClone() });
    }
}
