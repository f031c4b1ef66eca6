using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>
/// The component that runs the client. It calls the game and all core modules in a fixed order.
/// </summary>
[NotReplaceable]
[ForScripts]
public sealed class GCore : DispatcherMono
{
    static GCore? instance;
    static bool isCreated;
    static uint lastInstanceID = 100;
    static CoreStatusE status;

    /// <summary>Profiler sample names by module, so that they aren't allocated each frame.</summary>
    readonly Dictionary<IGCoreModule, string> updateSamples = [];

    public enum CoreStatusE
    {
        wait,
        initialed,
        destroyed,
    }

    /// <summary>Called at the start of a profiler sample.</summary>
    public static Action<string>? BeginSampleCB { get; set; }

    public static Action? EndSampleCB { get; set; }

    /// <summary>Created on first use, on an object that survives scene changes. Null after it was destroyed.</summary>
    public static GCore? Instance
    {
        get
        {
            if (instance == null && !isCreated)
            {
                isCreated = true;
                instance = new SceneObject("__GCore") { Persistent = true }.Add<GCore>();
            }
            return BDestroyed ? null : instance;
        }
    }

    public static bool BInitialed => status == CoreStatusE.initialed;

    public static bool BDestroyed => status == CoreStatusE.destroyed;

    public Timer Timer { get; } = new();

    public CoroutinePool CoroutinePool { get; } = new();

    public IGame? Game { get; private set; }

    public List<IGCoreModule> ModuleLst { get; } = [];

    /// <summary>Returns a number that is unique in this process.</summary>
    public static uint GenInstanceID() => lastInstanceID++;

    public static void BeginSample(string name) => BeginSampleCB?.Invoke(name);

    public static void EndSample() => EndSampleCB?.Invoke();

    /// <summary>Call this before the component's first frame.</summary>
    public void GCoreStart(IGame game) => Game = game;

    /// <summary>Initializes the module if the game has already started.</summary>
    public void AddModule(IGCoreModule module)
    {
        if (ModuleLst.Contains(module))
            return;
        ModuleLst.Add(module);
        if (BInitialed)
            module.Initial();
    }

    public void RemoveModule(IGCoreModule module) => ModuleLst.RemoveAll(listed => listed == module);

    protected override void OnStart()
    {
        status = CoreStatusE.initialed;
        Sample("mGame.InitialBegin", Game!.OnInitialBegin);
        Sample("发送初始化开始消息", () => DispatchEvent(GEvent.EVENT_GCORE_INITIALBEGIN)); // "Raise the event for the start of the initialization"
        // Despite its name, Destroy only removes the coroutines and timers that were added before the start.
        Sample("CoroutinePool.Initial", CoroutinePool.Destroy);
        Sample("Timer.Initial", Timer.Destroy);
        foreach (var module in ModuleLst.ToArray())
            Sample($"IGCoreModule.Initial:{module.GetType().FullName}", () => Guard(module, module.Initial));
        Sample("送初始化结束消息", () => DispatchEvent(GEvent.EVENT_GCORE_INITIALEND)); // "Raise the event for the end of the initialization"
        Sample("mGame.InitialEnd", Game.OnInitialEnd);
    }

    protected override void OnFrame()
    {
        if (!BDestroyed)
            Game?.OnUpdate();
    }

    protected override void OnLateFrame()
    {
        if (BDestroyed)
            return;
        BeginSample("CoroutinePool.Update()");
        CoroutinePool.Update();
        EndSample();
        BeginSample("Timer.Update()");
        Timer.Update();
        EndSample();
        for (int i = 0; i < ModuleLst.Count; i++)
            UpdateModule(ModuleLst[i]);
        BeginSample("mGame.LateUpdate()");
        Game?.OnLateUpdate();
        EndSample();
    }

    protected override void OnDestroy()
    {
        try
        {
            Game?.OnDestroy();
            CoroutinePool.Destroy();
            Timer.Destroy();
            foreach (var module in ModuleLst)
                module.Destroy();
            ModuleLst.Clear();
            status = CoreStatusE.destroyed;
        }
        catch (Exception e)
        {
            Log.Info("Core destroy error :" + e.Message);
        }
    }

    static void Sample(string name, Action work)
    {
        BeginSample(name);
        work();
        EndSample();
    }

    void UpdateModule(IGCoreModule module)
    {
        if (!updateSamples.TryGetValue(module, out string? sample))
            updateSamples[module] = sample = $"item.Update() {module.GetType().FullName}";
        BeginSample(sample);
        try
        {
            module.Update();
        }
        catch (Exception e)
        {
            Report(module, e);
        }
        EndSample();
    }

    /// <summary>A failing module must not affect the others.</summary>
    static void Guard(IGCoreModule module, Action work)
    {
        try
        {
            work();
        }
        catch (Exception e)
        {
            Report(module, e);
        }
    }

    static void Report(IGCoreModule module, Exception e) => Log.Error($"The core module {module.GetType().Name} failed", e);
}
