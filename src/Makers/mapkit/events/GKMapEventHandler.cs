using Game;

namespace GKMap;

/// <summary>What a module does about one event: each of its handlers in turn.</summary>
public sealed class GKMapEventHandler
{
    public static readonly MakersClasses<EventHandlerBase> kinds = new();

    public string[] handlersData = [];

    /// <summary>The class of each text in <see cref="handlersData"/>.</summary>
    public string[] handlersTypeData = [];

    /// <summary>The event.</summary>
    public EventKey eventKey;

    readonly SavedParts saved = new();
    List<EventHandlerBase> started = [];

    /// <summary>As they are saved: whoever changes them calls <see cref="Save"/>.</summary>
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

    /// <summary>Brings the fields that are saved up to date.</summary>
    public void Save(IEnumerable<EventHandlerBase> from) =>
        (handlersTypeData, handlersData) = saved.Save(from.Select(one => (MakersClasses.KeyOf(one.GetType()), (object)one)));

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
