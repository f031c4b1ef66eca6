namespace Game;

/// <summary>One service of a platform. Where the platform lacks it, an empty one stands in its place.</summary>
public interface IPlatformModule
{
    bool IsRealModule();

    void Init();

    void Dispose();
}

/// <summary>A service that isn't there.</summary>
public abstract class EmptyModule<T> : Singleton<T>, IPlatformModule where T : class, new()
{
    public bool IsRealModule() => false;

    public void Init() { }

    public void Dispose() { }
}

/// <summary>A service that the platform has.</summary>
public abstract class OzriModule<T> : Singleton<T>, IPlatformModule where T : class, new()
{
    public bool IsRealModule() => true;

    /// <summary>Once more changes nothing.</summary>
    public virtual void Init() { }

    public virtual void Dispose() { }
}
