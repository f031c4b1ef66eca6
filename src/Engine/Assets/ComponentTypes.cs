using System.Reflection;
using Engine.Kit;
using Engine.Scenes;

namespace Engine.Assets;

/// <summary>Finds the components that templates name by their simple names.</summary>
public static class ComponentTypes
{
    static (Assembly Assembly, string Space)[] places =
        [(typeof(Component).Assembly, typeof(Component).Namespace!), (typeof(Area).Assembly, typeof(Area).Namespace!)];

    /// <summary>Adds a namespace whose components templates may use; the first that has a name wins.</summary>
    public static void Add(Assembly assembly, string space)
    {
        if (!places.Contains((assembly, space)))
            places = [.. places, (assembly, space)];
    }

    public static Type? Find(string name)
    {
        foreach (var (assembly, space) in places)
        {
            if (assembly.GetType($"{space}.{name}") is { IsAbstract: false } type && type.IsSubclassOf(typeof(Component)))
                return type;
        }
        return null;
    }
}
