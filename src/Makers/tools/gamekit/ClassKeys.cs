namespace Game;

/// <summary>The classes that plug into a tool, and the names by which saved files know them.</summary>
public static class ClassKeys
{
    /// <summary>Without a namespace it begins with a full stop.</summary>
    public static string Of(Type type) => $"{type.Namespace}.{type.Name}";

    public static IEnumerable<Type> DerivedFrom(Type parent) =>
        GameLibraries.All.SelectMany(library => library.GetTypes()).Where(type => type.IsSubclassOf(parent));
}
