/*
 * Gives an asset module one entry point for loading, while an IAssetbundleLoader does the work.
 * The constructor calls overridable steps that create the debug tool, pools, timer and loader.
 * Setup then takes a host component, reads the mapping from keys to bundles and starts the
 * loader's coroutine on the host. After that, the load, unload and cancel methods forward to
 * DefaultAbLoader. Subclasses change the behaviour by overriding a step and assigning another tool
 * or loader.
 */
using Engine.Assets;
using Engine.Scenes;

namespace Game;

/// <summary>
/// The base of asset modules, which load assets by key. Each is a singleton.
/// </summary>
/// <typeparam name="T">The derived class.</typeparam>
public abstract class ResModule<T> : ResModuleBase, ILoader where T : ResModule<T>, new()
{
    protected ResModule()
    {
        // These calls are virtual, so an override runs before the body of the derived constructor
        // and can't rely on anything set there.
        SetDebugTool();
        SetPoolChache();
        SetDefaultTimer();
        SetAssetbundleLoader();
        InitResModuleComplete();
    }

    public IAssetbundleLoader DefaultAbLoader { get; protected set; } = null!;

    /// <summary>Works only if <see cref="OnUpdate"/> is called each frame.</summary>
    public ITimer DefaultTimer { get; protected set; } = null!;

    /// <summary>The parent of pooled objects.</summary>
    public SceneObject? RecyclePoolObj { get; private set; }

    public static T GetInstance() => Singletons.Get<T>();

    /// <summary>
    /// Setup calls this before it first loads the mapping, so an override can't look up keys yet.
    /// </summary>
    public virtual void InitData() => DefaultAbLoader.InitData();

    /// <summary>Called at the end of the constructor.</summary>
    public virtual void InitResModuleComplete() { }

    public virtual void SetDefaultTimer() => DefaultTimer = new DefaultTimer();

    /// <summary>
    /// An override that leaves out the base call stops DefaultTimer.
    /// </summary>
    public virtual void OnUpdate() => DefaultTimer.OnUpdate();

    /// <summary>
    /// A null root falls back to the host's object; without a host, the parent is null too.
    /// </summary>
    public virtual void SetPoolRoot(SceneObject? root) => RecyclePoolObj = root ?? HostScript?.Object;

    /// <summary>
    /// An override must assign DefaultAbLoader, because the load methods use it without a null
    /// check.
    /// </summary>
    public virtual void SetAssetbundleLoader() => DefaultAbLoader = new DefaultAssetbundleLoader().SetResModule(this);

    public virtual void Setup(Component host)
    {
        // Set first, because SetPoolRoot(null) below takes the pool's parent from the host.
        HostScript = host;
        InitData();
        SetPoolRoot(null);
        // Comes before the coroutine starts, so that the mapping is there when queued requests are
        // handled.
        RefreshDataMappingConfig();
        host.StartRoutine(DefaultAbLoader.OnTaskLoading());
        ProfileTool.PrintLog("ResourceModule Setup Complete .", record: true);
    }

    /// <summary>
    /// Takes no refCount, unlike LoadResource; the caller gets the bundle itself instead.
    /// </summary>
    public virtual TAsset? LoadResourceWithoutCache<TAsset>(string key, out Bundle? bundle) where TAsset : class =>
        DefaultAbLoader.LoadResourceWithoutCache<TAsset>(key, out bundle);

    /// <param name="refCount">The number of users to add to the asset's bundle, which is unloaded after its last user.</param>
    public virtual TAsset? LoadResource<TAsset>(string key, int refCount = 1) where TAsset : class =>
        DefaultAbLoader.LoadResource<TAsset>(key, refCount);

    /// <summary>
    /// The callback can receive null, so it has to check the asset before using it.
    /// </summary>
    public virtual bool LoadResourceAsync<TAsset>(string key, Action<TAsset?>? callback, int priority = 0, int refCount = 1)
        where TAsset : class =>
        DefaultAbLoader.LoadResourceAsync(key, callback, priority, refCount);

    /// <summary>
    /// The extra value is handed to the callback after the asset, so a static lambda can use it
    /// without capturing variables. LoadRoleResourceAsync in RM passes a user id this way.
    /// </summary>
    public virtual bool LoadResourceAsync<TAsset, T1>(
        string key, Action<TAsset?, T1>? callback, T1 param1, int priority = 0, int refCount = 1) where TAsset : class =>
        DefaultAbLoader.LoadResourceAsync(key, callback, param1, priority, refCount);

    public virtual bool LoadResourceAsync<TAsset, T1, T2>(
        string key, Action<TAsset?, T1, T2>? callback, T1 param1, T2 param2, int priority = 0, int refCount = 1)
        where TAsset : class =>
        DefaultAbLoader.LoadResourceAsync(key, callback, param1, param2, priority, refCount);

    public virtual bool LoadResourceAsync<TAsset, T1, T2, T3>(
        string key, Action<TAsset?, T1, T2, T3>? callback, T1 param1, T2 param2, T3 param3, int priority = 0, int refCount = 1)
        where TAsset : class =>
        DefaultAbLoader.LoadResourceAsync(key, callback, param1, param2, param3, priority, refCount);

    /// <summary>
    /// The batch id identifies the request for CancelLoading, which PrefabManager.CancelPrefab
    /// calls for any handle other than 0.
    /// </summary>
    public virtual bool LoadResourceAsync<TAsset>(
        string key, out uint batchID, Action<TAsset?>? callback, int priority = 0, int refCount = 1) where TAsset : class =>
        DefaultAbLoader.LoadResourceAsync(key, out batchID, callback, priority, refCount);

    public virtual bool LoadResourceAsync<TAsset, T1>(
        string key, out uint batchID, Action<TAsset?, T1>? callback, T1 param1, int priority = 0, int refCount = 1)
        where TAsset : class =>
        DefaultAbLoader.LoadResourceAsync(key, out batchID, callback, param1, priority, refCount);

    public virtual bool LoadResourceAsync<TAsset, T1, T2>(
        string key, out uint batchID, Action<TAsset?, T1, T2>? callback, T1 param1, T2 param2, int priority = 0, int refCount = 1)
        where TAsset : class =>
        DefaultAbLoader.LoadResourceAsync(key, out batchID, callback, param1, param2, priority, refCount);

    public virtual bool LoadResourceAsync<TAsset, T1, T2, T3>(
        string key, out uint batchID, Action<TAsset?, T1, T2, T3>? callback, T1 param1, T2 param2, T3 param3, int priority = 0,
        int refCount = 1) where TAsset : class =>
        DefaultAbLoader.LoadResourceAsync(key, out batchID, callback, param1, param2, param3, priority, refCount);

    /// <summary>See <see cref="IAssetbundleLoader.UnLoadAssetBundleWithResourceItem"/>.</summary>
    public void UnLoadAssetBundleWithResourceItem(string key, bool force) =>
        DefaultAbLoader.UnLoadAssetBundleWithResourceItem(key, force);

    /// <summary>
    /// Takes the name of a bundle, whereas UnLoadAssetBundleWithResourceItem takes the key of an
    /// asset.
    /// </summary>
    public void UnLoadAssetBundle(string bundleName, bool force) => DefaultAbLoader.UnLoadAssetBundle(bundleName, force);

    public void UnLoadAllAssetBundle() => DefaultAbLoader.UnLoadAllAssetBundle();

    /// <summary>See <see cref="IAssetbundleLoader.CancelLoading(object)"/>.</summary>
    public void CancelLoading(object identifiedKeyOrBatchID) => DefaultAbLoader.CancelLoading(identifiedKeyOrBatchID);

    public void CancelLoading() => DefaultAbLoader.CancelLoading();
}
