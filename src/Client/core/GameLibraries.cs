using System.Reflection;
using System.Runtime.Loader;

namespace Game;

/// <summary>Where the game's classes are looked for by name or kind, so that it doesn't matter in which library one lies.</summary>
[NotReplaceable]
public static class GameLibraries
{
    /// <summary>
    /// The client's own, that of its files, and all in use that build on it, as makers' tools do. What is made at run time isn't one.
    /// </summary>
    public static IEnumerable<Assembly> All
    {
        get
        {
            var client = typeof(GameLibraries).Assembly;
            var formats = typeof(GROUND).Assembly;
            return AssemblyLoadContext.GetLoadContext(client)!.Assemblies.Where(library =>
                library == client || library == formats
                || !library.IsDynamic && library.GetReferencedAssemblies().Any(name => name.Name == client.GetName().Name));
        }
    }
}
