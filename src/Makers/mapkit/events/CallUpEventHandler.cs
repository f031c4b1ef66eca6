namespace GKMap;

/// <summary>Calls up an entry of a list. Only servers can do what it says, so whoever tries the map out is told.</summary>
public abstract class CallUpEventHandler(string type, string list) : EventHandlerBase(type)
{
    /// <summary>The entry's.</summary>
    protected abstract string Id { get; }

    public override void Implement(EventKey eventKey) =>
        GKMapManager.Instance.Tell(GKMapConfigData.configs[list].GetItem(Id) == null ? $"{list} \"{Id}\"?" : $"{list}: {Id}");
}
