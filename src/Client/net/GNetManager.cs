namespace Game;

/// <summary>Holds all connections by name, updates them each frame, and raises an event for each received message.</summary>
[NotReplaceable]
[ForScripts]
public sealed class GNetManager : Dispatcher, IGCoreModule
{
    const string NetMsgPrefix = "NetMsg_";

    readonly OrderedDictionary<string, IConnect> connects = [];
    readonly List<IConnect> updating = [];

    /// <summary>Event names by message id, so that they aren't allocated for each message.</summary>
    readonly Dictionary<uint, string> eventNames = [];

    public static GNetManager Instance => Singletons.Get<GNetManager>();

    public IReadOnlyDictionary<string, IConnect> ConnectMap => connects;

    public void Initial() => GCore.Instance?.AddModule(this);

    public void Update()
    {
        // Message handlers can open and close connections.
        updating.Clear();
        updating.AddRange(connects.Values);
        foreach (var connect in updating)
            connect.Update();
    }

    /// <summary>Closes all connections. New ones can still be added.</summary>
    public void Destroy()
    {
        var dropped = connects.Values.ToArray();
        connects.Clear();
        foreach (var connect in dropped)
            connect.Destroy();
    }

    /// <summary>Does nothing if the name is taken.</summary>
    public void AddConnect(string name, IConnect? connect)
    {
        if (connect != null && connects.TryAdd(name, connect))
            connect.SetConnectName(name);
    }

    public IConnect? GetConnect(string name) => connects.GetValueOrDefault(name);

    public IConnect? RemoveConnect(string name) => connects.Remove(name, out var connect) ? connect : null;

    public void DestroyConnect(string name) => RemoveConnect(name)?.Destroy();

    /// <returns>0 if no connection knows this type of message.</returns>
    public uint GetCmdIDByType(Type type)
    {
        for (int i = 0; i < connects.Count; i++)
        {
            uint id = connects.GetAt(i).Value.GetCmdIDByType(type);
            if (id != 0)
                return id;
        }
        return 0;
    }

    public void AddNetMsgReceiver(uint id, Action<GEvent> listener) => AddEventListener(EventName(id), listener);

    public void AddNetMsgReceiver(Type type, Action<GEvent> listener) => AddNetMsgReceiver(GetCmdIDByType(type), listener);

    public void AddNetMsgReceiverWithData(uint id, Action<GEvent> listener, object? data) =>
        AddEventListenerWithData(EventName(id), listener, data);

    public void RemoveNetMsgReceiver(uint id, Action<GEvent> listener) => RemoveEventListener(EventName(id), listener);

    public void RemoveNetMsgReceiver(Type type, Action<GEvent> listener) => RemoveNetMsgReceiver(GetCmdIDByType(type), listener);

    public void RemoveNetMsgReciverWithData(uint id, Action<GEvent> listener, object? data) =>
        RemoveEventListenerWithData(EventName(id), listener, data);

    /// <summary>Raises the event "NetMsg_" + id with the message.</summary>
    public void DispatchNetMsg(uint id, object? data) => DispatchEvent(EventName(id), data);

    string EventName(uint id)
    {
        if (!eventNames.TryGetValue(id, out string? name))
            eventNames.Add(id, name = NetMsgPrefix + id);
        return name;
    }
}
