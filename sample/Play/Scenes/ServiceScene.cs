using Engine.Scenes;

namespace Play.Scenes;

/// <summary>A tool that needs services. They end with the scene, and their folder is deleted.</summary>
public abstract class ServiceScene<T> : ToolScene<T> where T : Component, new()
{
    readonly Stack<IDisposable> services = [];
    string folder = "";

    protected sealed override void Furnish()
    {
        folder = Directory.CreateTempSubdirectory("services-").FullName;
        StartServices(folder);
        base.Furnish();
    }

    /// <summary>Called before the tool is created.</summary>
    protected abstract void StartServices(string folder);

    protected TService DisposeOnClose<TService>(TService service) where TService : IDisposable
    {
        services.Push(service);
        return service;
    }

    public override void Close()
    {
        base.Close();
        while (services.TryPop(out var service))
            service.Dispose();
        Directory.Delete(folder, recursive: true);
    }
}
