using System.Reflection;
using System.Runtime.Loader;

namespace Game;

/// <summary>The assemblies in which the game's classes are found by name or type.</summary>
[NotReplaceable]
public static class GameLibraries
{
    /// <summary>
    /// The client, Formats, and all loaded assemblies that reference the client, such as the authoring tools. Dynamic assemblies are excluded.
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
