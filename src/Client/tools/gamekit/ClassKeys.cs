using System.Runtime.Loader;

namespace Game;

/// <summary>The classes that plug into a tool, and the names by which saved files know them.</summary>
[NotReplaceable]
public static class ClassKeys
{
    /// <summary>Without a namespace it begins with a full stop.</summary>
    public static string Of(Type type) => $"{type.Namespace}.{type.Name}";

    /// <summary>From all libraries that build on the game.</summary>
    public static IEnumerable<Type> DerivedFrom(Type parent)
    {
        var own = typeof(ClassKeys).Assembly;
        return AssemblyLoadContext.GetLoadContext(own)!.Assemblies
            .Where(module => module == own || module.GetReferencedAssemblies().Any(name => name.FullName == own.FullName))
            .SelectMany(module => module.GetTypes()).Where(type => type.IsSubclassOf(parent));
    }
}
