using Engine;
using Engine.Display;

namespace Game;

/// <summary>An object that the platform's core library knows, and answers.</summary>
[NotReplaceable]
public abstract class KyrostObject
{
    static ulong lastId;

    /// <param name="reflectible">The library can call it.</param>
    /// <param name="acceptFrameUpdate">It hears of each frame, and of what happens to the program.</param>
    protected KyrostObject(IZephyxLibrary library, bool reflectible = true, bool acceptFrameUpdate = false)
    {
        (Library, AcceptFrameUpdate) = (library, acceptFrameUpdate);
        library.Callback = KyrostObjectManager.OnCall;
        if (reflectible)
            ObjectId = ++lastId;
        KyrostObjectManager.Instance.Add(this);
    }

    /// <summary>0: the library doesn't know it.</summary>
    public ulong ObjectId { get; }

    public bool AcceptFrameUpdate { get; }

    /// <summary>Seconds until <see cref="OnTimeOut"/>, for who hears of frames; not above 0: never.</summary>
    public float UpdateTimeLeft { get; set; } = -1;

    /// <summary>It hears nothing more.</summary>
    public bool Removable { get; private set; }

    protected IZephyxLibrary Library { get; }

    public void Destroy()
    {
        Removable = true;
        KyrostObjectManager.Instance.Remove(this);
        Library.RemoveObject(ObjectId);
    }

    /// <summary>What the library may call, by name. It can reach nothing else.</summary>
    protected internal abstract Action<int, byte[]>? FindOperation(string name);

    protected internal virtual void OnUpdate(float seconds) { }

    protected internal virtual void OnTimeOut() { }

    /// <summary>Nobody sees the game, or somebody does again.</summary>
    protected internal virtual void OnApplicationPause(bool paused) { }

    protected internal virtual void OnApplicationQuit() { }

    internal void Update(float seconds)
    {
        OnUpdate(seconds);
        if (UpdateTimeLeft > 0 && (UpdateTimeLeft -= seconds) <= 0)
            OnTimeOut();
    }
}

/// <summary>Brings what the platform's core library says to the objects that it is for, on the main thread.</summary>
[NotReplaceable]
public sealed class KyrostObjectManager : EngineSingleton<KyrostObjectManager>
{
    readonly Dictionary<ulong, KyrostObject> objects = [];
    readonly List<KyrostObject> updated = [];
    bool paused;

    public static void OnCall(ulong id, string operation, int number, byte[] bytes) =>
        MainThread.Post(() => Instance.Route(id, operation, number, bytes));

    public void Add(KyrostObject known)
    {
        if (known.ObjectId != 0)
            objects.Add(known.ObjectId, known);
        if (known.AcceptFrameUpdate)
            updated.Add(known);
    }

    public void Remove(KyrostObject known) => objects.Remove(known.ObjectId);

    protected override void OnFrame()
    {
        bool changed = paused != Screen.Window.Minimized;
        paused = Screen.Window.Minimized;

        // Some end, and others begin, meanwhile.
        for (int i = 0; i < updated.Count; i++)
        {
            if (updated[i].Removable)
            {
                updated.RemoveAt(i--);
                continue;
            }
            if (changed)
                updated[i].OnApplicationPause(paused);
            updated[i].Update(Clock.FrameTime);
        }
    }

    protected override void OnDestroy() => updated.ForEach(static known => known.OnApplicationQuit());

    void Route(ulong id, string operation, int number, byte[] bytes)
    {
        if (objects.GetValueOrDefault(id)?.FindOperation(operation) is { } call)
            call(number, bytes);
        else
            Log.Warning($"The platform calls {operation} of its object {id}, which isn't there");
    }
}
