using Engine.Scenes;

namespace Game;

/// <summary>The base of asset modules, with the asset mapping, pools and a log.</summary>
public abstract partial class ResModuleBase
{
    protected IPoolChache _poolChache = null!;

    /// <summary>The component that runs the coroutine for queued requests.</summary>
    public Component? HostScript { get; protected set; }

    /// <summary>Null before the setup.</summary>
    public DataMappingConfig? DataMapping { get; private set; }

    public IResDebug ProfileTool { get; protected set; } = null!;

    public virtual void SetPoolChache() => _poolChache = new DefaultPoolChache();

    public virtual void SetDebugTool() => ProfileTool = new BaseResDebug();

    public virtual Component? GetHostScript() => HostScript;

    public virtual IPool<T> FetchPool<T>() where T : class, IReset, new() => _poolChache.FetchPool<T>();

    public virtual IPool<T> FetchPool<T>(int defaultLength, AccessModel model) where T : class, IReset, new() =>
        _poolChache.FetchPool<T>(defaultLength, model);

    public virtual IPool<T> FetchPool<T>(AccessModel model) where T : class, IReset, new() => _poolChache.FetchPool<T>(model);

    public virtual IPool<T> FetchPool<T>(int defaultLength) where T : class, IReset, new() =>
        _poolChache.FetchPool<T>(defaultLength);
}
