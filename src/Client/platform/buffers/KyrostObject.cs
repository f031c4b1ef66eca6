using Engine;
using Engine.Display;

namespace Game;

/// <summary>An object whose operations the platform's core library can call.</summary>
[NotReplaceable]
public abstract class KyrostObject
{
    static ulong lastId;

    /// <param name="reflectible">Whether the library can call the object.</param>
    /// <param name="acceptFrameUpdate">
    /// Whether the object is updated in each frame, and notified when the program pauses or quits.
    /// </param>
    protected KyrostObject(IZephyxLibrary library, bool reflectible = true, bool acceptFrameUpdate = false)
    {
        (Library, AcceptFrameUpdate) = (library, acceptFrameUpdate);
        library.Callback = KyrostObjectManager.OnCall;
        if (reflectible)
            ObjectId = ++lastId;
        KyrostObjectManager.Instance.Add(this);
    }

    /// <summary>0 if the library can't call the object.</summary>
    public ulong ObjectId { get; }

    public bool AcceptFrameUpdate { get; }

    /// <summary>The seconds until <see cref="OnTimeOut"/>, for objects that are updated. 0 or less means never.</summary>
    public float UpdateTimeLeft { get; set; } = -1;

    /// <summary>Whether the object was destroyed. It isn't updated any more.</summary>
    public bool Removable { get; private set; }

    protected IZephyxLibrary Library { get; }

    public void Destroy()
    {
        Removable = true;
        KyrostObjectManager.Instance.Remove(this);
        Library.RemoveObject(ObjectId);
    }

    /// <summary>Returns an operation that the library may call, or null for an unknown name.</summary>
    protected internal abstract Action<int, byte[]>? FindOperation(string name);

    protected internal virtual void OnUpdate(float seconds) { }

    protected internal virtual void OnTimeOut() { }

    /// <summary>The window was minimized or restored.</summary>
    protected internal virtual void OnApplicationPause(bool paused) { }

    protected internal virtual void OnApplicationQuit() { }

    internal void Update(float seconds)
    {
        OnUpdate(seconds);
        if (UpdateTimeLeft > 0 && (UpdateTimeLeft -= seconds) <= 0)
            OnTimeOut();
    }
}

/// <summary>Passes the calls of the platform's core library on to their objects, on the main thread.</summary>
[NotReplaceable]
public sealed class KyrostObjectManager : EngineSingleton<KyrostObjectManager>
{
    readonly Dictionary<ulong, KyrostObject> objects = [];
    readonly List<KyrostObject> updatedObjects = [];
    bool paused;

    public static void OnCall(ulong id, string operation, int number, byte[] bytes) =>
        MainThread.Post(() => Instance.Route(id, operation, number, bytes));

    public void Add(KyrostObject target)
    {
        if (target.ObjectId != 0)
            objects.Add(target.ObjectId, target);
        if (target.AcceptFrameUpdate)
            updatedObjects.Add(target);
    }

    public void Remove(KyrostObject target) => objects.Remove(target.ObjectId);

    protected override void OnFrame()
    {
        bool isPauseChanged = paused != Screen.Window.Minimized;
        paused = Screen.Window.Minimized;

        // Objects can be added and destroyed during the loop.
        for (int i = 0; i < updatedObjects.Count; i++)
        {
            if (updatedObjects[i].Removable)
            {
                updatedObjects.RemoveAt(i--);
                continue;
            }
            if (isPauseChanged)
                updatedObjects[i].OnApplicationPause(paused);
            updatedObjects[i].Update(Clock.FrameTime);
        }
    }

    protected override void OnDestroy() => updatedObjects.ForEach(static target => target.OnApplicationQuit());

    void Route(ulong id, string operation, int number, byte[] bytes)
    {
        if (objects.GetValueOrDefault(id)?.FindOperation(operation) is { } call)
            call(number, bytes);
        else
            Log.Warning($"The platform has called {operation} of the unknown object {id}");
    }
}
