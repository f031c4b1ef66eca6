using Game;

namespace GKMap;

/// <summary>The handlers of a module's event.</summary>
public sealed class GKMapEventHandler
{
    public static readonly PluginClasses<EventHandlerBase> kinds = new();

    public string[] handlersData = [];

    /// <summary>The classes of the handlers in <see cref="handlersData"/>.</summary>
    public string[] handlersTypeData = [];

    public EventKey eventKey;

    readonly SavedParts saved = new();
    List<EventHandlerBase> started = [];

    /// <summary>Reads new objects from the saved data each time. Call <see cref="Save"/> after changing them.</summary>
    [ExportClient, ExportServer]
    public List<EventHandlerBase> handlers
    {
        get
        {
            var read = new List<EventHandlerBase>();
            saved.Load(eventKey.ToString(), handlersTypeData, handlersData, kinds.Create, read.Add);
            return read;
        }
    }

    /// <summary>Replaces the saved handlers.</summary>
    public void Save(IEnumerable<EventHandlerBase> from) =>
        (handlersTypeData, handlersData) = saved.Save(from.Select(handler => (PluginClasses.KeyOf(handler.GetType()), (object)handler)));

    public void ReplaceModuleIdInProperties(IReadOnlyDictionary<int, int> newIds)
    {
        var all = handlers;
        foreach (var handler in all)
            handler.ReplaceModuleIdInProperties(newIds);
        Save(all);
    }

    public void Start()
    {
        started = handlers;
        EventCenter.AddListener(eventKey, Implement);
    }

    public void Destroy() => EventCenter.RemoveListener(eventKey, Implement);

    void Implement(EventKey key)
    {
        foreach (var handler in started)
            handler.Implement(key);
    }
}
