using System.Runtime.Loader;

namespace Game;

/// <summary>Finds managers by class name, and notifies them when the player logs out.</summary>
[NotReplaceable]
public static class ApplicationManager
{
    public delegate void ApplicationManagerReleaseDelegate();

    /// <summary>Raising it removes all subscribers.</summary>
    public static event ApplicationManagerReleaseDelegate? OnApplicationRelease;

    /// <summary>The managers that exist until the program exits.</summary>
    public static Dictionary<string, object> GameManagerList => Singletons.Current.Permanent;

    /// <summary>The managers that are recreated for each player.</summary>
    public static Dictionary<string, object> ReManagerList => Singletons.Current.PerPlayer;

    public static object GetApplicationManager(string typeName) => Singletons.Get(GameManagerList, typeName);

    public static void ReleaseApplicationManager(string typeName) => Singletons.Remove(GameManagerList, typeName);

    public static object GetReManager(string typeName) => Singletons.Get(ReManagerList, typeName);

    public static void ReleaseReManager(string typeName) => Singletons.Remove(ReManagerList, typeName);

    public static void ReleaseAllApplicationManager()
    {
        var subscribers = OnApplicationRelease;
        OnApplicationRelease = null;
        subscribers?.Invoke();
        foreach (string typeName in ReManagerList.Keys.ToArray())
            ReleaseReManager(typeName);
        GC.Collect();
        GC.WaitForPendingFinalizers();
        GC.Collect();
    }

    /// <summary>Searches the program's own classes first, then the standard library.</summary>
    internal static Type FindType(string typeName)
    {
        var own = AssemblyLoadContext.GetLoadContext(typeof(ApplicationManager).Assembly)!;
        foreach (var assembly in own.Assemblies)
        {
            if (assembly.GetType(typeName) is { } type)
                return type;
        }
        return Type.GetType(typeName) ?? throw new TypeLoadException($"There is no manager class {typeName}");
    }
}
