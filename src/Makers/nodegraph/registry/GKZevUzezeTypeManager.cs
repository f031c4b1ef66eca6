using Game;

namespace ZERur;

/// <summary>All node classes with their attributes.</summary>
public sealed class GKZevUzezeTypeManager
{
    public readonly Dictionary<string, Dictionary<string, NodeTypeTreeAttribute>> typeAttributeDict;
    public readonly Dictionary<string, Dictionary<string, NodeDescriptionAttribute>> desAttributeDict;
    public readonly Dictionary<string, NodeIconAttribute> iconAttributeDict;
    public readonly List<string> hideNodes;

    readonly PluginClasses<ZERurNode> classes = new();

    GKZevUzezeTypeManager()
    {
        typeAttributeDict = classes.GetAttributes<NodeTypeTreeAttribute>();
        desAttributeDict = classes.GetAttributes<NodeDescriptionAttribute>();
        iconAttributeDict = classes.GetKeysWith<NodeIconAttribute>()
            .ToDictionary(key => key, key => classes.GetAttribute<NodeIconAttribute>(key)!);
        hideNodes = classes.GetKeysWith<InvisibleNodeAttribute>();
    }

    public static GKZevUzezeTypeManager Instance => Singletons.Get<GKZevUzezeTypeManager>();

    /// <summary>Creates a node with the id 0, which its saved data replaces.</summary>
    /// <exception cref="KeyNotFoundException">No node class has this key.</exception>
    public ZERurNode Create(string key) => (ZERurNode)Activator.CreateInstance(classes[key], 0)!;
}
