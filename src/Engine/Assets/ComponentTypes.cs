using System.Reflection;
using Engine.Kit;
using Engine.Scenes;

namespace Engine.Assets;

/// <summary>Finds the types of components by their names in templates.</summary>
public static class ComponentTypes
{
    static (Assembly Assembly, string Space)[] namespaces =
        [(typeof(Component).Assembly, typeof(Component).Namespace!), (typeof(Area).Assembly, typeof(Area).Namespace!)];

    /// <summary>
    /// Adds a namespace with components for templates. If several components have the same name, the first one is used.
    /// </summary>
    public static void Add(Assembly assembly, string space)
    {
        if (!namespaces.Contains((assembly, space)))
            namespaces = [.. namespaces, (assembly, space)];
    }

    public static Type? Find(string name)
    {
        foreach (var (assembly, space) in namespaces)
        {
            if (assembly.GetType($"{space}.{name}") is { IsAbstract: false } type && type.IsSubclassOf(typeof(Component)))
                return type;
        }
        return null;
    }
}
