namespace Game;

/// <summary>Knows all connections by name and updates them each frame; whoever wants a server's message listens here.</summary>
[NotReplaceable]
[ForScripts]
public sealed class GNetManager : Dispatcher, IGCoreModule
{
    const string NetMsgPrefix = "NetMsg_";

    readonly OrderedDictionary<string, IConnect> connects = [];
    readonly List<IConnect> updating = [];

    /// <summary>The event of each id, so that no message needs to put its name together.</summary>
    readonly Dictionary<uint, string> eventNames = [];

    public static GNetManager Instance => Singletons.Get<GNetManager>();

    public IReadOnlyDictionary<string, IConnect> ConnectMap => connects;

    /// <summary>Joins the core host's modules.</summary>
    public void Initial() => GCore.Instance?.AddModule(this);

    public void Update()
    {
        // Connections come and go while messages are dealt with.
        updating.Clear();
        updating.AddRange(connects.Values);
        foreach (var connect in updating)
            connect.Update();
    }

    /// <summary>Drops all connections; new ones may follow.</summary>
    public void Destroy()
    {
        var dropped = connects.Values.ToArray();
        connects.Clear();
        foreach (var connect in dropped)
            connect.Destroy();
    }

    /// <summary>Names the connection, unless the name is taken: then nothing happens.</summary>
    public void AddConnect(string name, IConnect? connect)
    {
        if (connect != null && connects.TryAdd(name, connect))
            connect.SetConnectName(name);
    }

    public IConnect? GetConnect(string name) => connects.GetValueOrDefault(name);

    public IConnect? RemoveConnect(string name) => connects.Remove(name, out var connect) ? connect : null;

    public void DestroyConnect(string name) => RemoveConnect(name)?.Destroy();

    /// <returns>0 when no connection knows the message.</returns>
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

    /// <summary>Raises "NetMsg_" and the id, with the message.</summary>
    public void DispatchNetMsg(uint id, object? data) => DispatchEvent(EventName(id), data);

    string EventName(uint id)
    {
        if (!eventNames.TryGetValue(id, out string? name))
            eventNames.Add(id, name = NetMsgPrefix + id);
        return name;
    }
}
