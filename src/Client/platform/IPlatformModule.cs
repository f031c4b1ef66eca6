namespace Game;

/// <summary>A service of the platform. If the platform doesn't have it, an <see cref="EmptyModule{T}"/> takes its place.</summary>
[ForScripts]
public interface IPlatformModule
{
    bool IsRealModule();

    void Init();

    void Dispose();
}

/// <summary>Takes the place of a service that the platform doesn't have.</summary>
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

    /// <summary>Can be called several times.</summary>
    public virtual void Init() { }

    public virtual void Dispose() { }
}
