using Engine.Scenes;

namespace Game;

/// <summary>What every asset module has: its host, the mapping, pools and a log.</summary>
public abstract partial class ResModuleBase
{
    protected IPoolChache _poolChache = null!;

    /// <summary>The component on which the queue of loads is served.</summary>
    public Component? HostScript { get; protected set; }

    /// <summary>None before the set-up.</summary>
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
