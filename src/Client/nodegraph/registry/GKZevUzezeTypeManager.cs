/*
 * Finds the node classes by reflection and indexes them, with their attributes, by namespace and
 * name. The scan runs once, on the first access to Instance, and covers the assembly of ZERurNode
 * and those in its load context that reference it; assemblies loaded later are not included.
 * Create looks up a key's assembly and passes 0 to the class's constructor, so a node class needs
 * a public constructor that accepts an int.
 */
using System.Reflection;
using System.Runtime.Loader;
using Game;

namespace ZERur;

/// <summary>All node classes by their keys, with what they say of themselves. Saved graphs create no others.</summary>
[NotReplaceable]
public sealed class GKZevUzezeTypeManager
{
    static GKZevUzezeTypeManager? _instance;

    /// <summary>
    /// The outer key is that of the class, the inner one the attribute's lang. A class without such
    /// attributes has no entry, so lookups must allow for a missing key.
    /// </summary>
    public readonly Dictionary<string, Dictionary<string, NodeTypeTreeAttribute>> typeAttributeDict = [];
    public readonly Dictionary<string, Dictionary<string, NodeDescriptionAttribute>> desAttributeDict = [];
    public readonly Dictionary<string, NodeIconAttribute> iconAttributeDict = [];
    public readonly List<string> hideNodes = [];
    public readonly Dictionary<string, Assembly> typeAssemblyDict = [];

    GKZevUzezeTypeManager()
    {
        var own = typeof(ZERurNode).Assembly;
        var modules = AssemblyLoadContext.GetLoadContext(own)!.Assemblies
            .Where(module => module == own || module.GetReferencedAssemblies().Any(name => name.FullName == own.FullName));
        // IsSubclassOf excludes ZERurNode itself.
        foreach (var type in modules.SelectMany(module => module.GetTypes()).Where(type => type.IsSubclassOf(typeof(ZERurNode))))
        {
            string key = KeyOf(type);
            // Add throws on a duplicate, so two classes with the same namespace and name in
            // different assemblies make the constructor fail.
            typeAssemblyDict.Add(key, type.Assembly);
            if (type.GetCustomAttributes<NodeTypeTreeAttribute>(inherit: false).ToDictionary(one => one.lang) is { Count: > 0 } places)
                typeAttributeDict.Add(key, places);
            if (type.GetCustomAttributes<NodeDescriptionAttribute>(inherit: false).ToDictionary(one => one.lang) is { Count: > 0 } texts)
                desAttributeDict.Add(key, texts);
            if (type.GetCustomAttribute<NodeIconAttribute>(inherit: false) is { } icon)
                iconAttributeDict.Add(key, icon);
            if (type.IsDefined(typeof(InvisibleNodeAttribute), inherit: false))
                hideNodes.Add(key);
        }
    }

    public static GKZevUzezeTypeManager Instance => _instance ??= new GKZevUzezeTypeManager();

    /// <summary>
    /// A class without a namespace gets a key with a leading dot, such as ".MyNode"; Create trims
    /// that dot before it looks for the type.
    /// </summary>
    public static string KeyOf(Type type) => $"{type.Namespace}.{type.Name}";

    /// <exception cref="KeyNotFoundException">No node class has this key.</exception>
    public ZERurNode Create(string key) =>
        (ZERurNode)Activator.CreateInstance(typeAssemblyDict[key].GetType(key.TrimStart('.'), throwOnError: true)!, 0)!;
}
