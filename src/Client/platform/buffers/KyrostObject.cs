using Engine;

namespace Game;

/// <summary>An object that the platform's core library knows, and answers.</summary>
[NotReplaceable]
public abstract class KyrostObject
{
    static ulong lastId;

    protected KyrostObject(IZephyxLibrary library)
    {
        Library = library;
        library.Callback = KyrostObjectManager.OnCall;
        KyrostObjectManager.Instance.Add(this);
    }

    public ulong ObjectId { get; } = ++lastId;

    /// <summary>It hears nothing more.</summary>
    public bool Removable { get; private set; }

    protected IZephyxLibrary Library { get; }

    public void Destroy() => Removable = true;

    /// <summary>What the library may call, by name. It can reach nothing else.</summary>
    protected internal abstract Action<int, byte[]>? FindOperation(string name);
}

/// <summary>Brings what the platform's core library says to the objects that it is for, on the main thread.</summary>
[NotReplaceable]
public sealed class KyrostObjectManager : EngineSingleton<KyrostObjectManager>
{
    readonly Dictionary<ulong, KyrostObject> objects = [];

    public static void OnCall(ulong id, string operation, int number, byte[] bytes) =>
        MainThread.Post(() => Instance.Route(id, operation, number, bytes));

    public void Add(KyrostObject known) => objects.Add(known.ObjectId, known);

    void Route(ulong id, string operation, int number, byte[] bytes)
    {
        if (objects.TryGetValue(id, out var known) && known.Removable)
            objects.Remove(id);
        else if (known?.FindOperation(operation) is { } call)
            call(number, bytes);
        else
            Log.Warning($"The platform calls {operation} of its object {id}, which isn't there");
    }
}
