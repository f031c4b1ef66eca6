using Game;

namespace ZERur;

/// <summary>All node classes with their attributes.</summary>
public sealed class GKZevUzezeTypeManager
{
    public readonly Dictionary<string, Dictionary<string, NodeTypeTreeAttribute>> typeAttributeDict;
    public readonly Dictionary<string, Dictionary<string, NodeDescriptionAttribute>> desAttributeDict;
    public readonly Dictionary<string, NodeIconAttribute> iconAttributeDict;
    public readonly List<string> hideNodes;

    readonly MakersClasses<ZERurNode> classes = new();

    GKZevUzezeTypeManager()
    {
        typeAttributeDict = classes.Marks<NodeTypeTreeAttribute>();
        desAttributeDict = classes.Marks<NodeDescriptionAttribute>();
        iconAttributeDict = classes.KeysWith<NodeIconAttribute>().ToDictionary(key => key, key => classes.MarkOf<NodeIconAttribute>(key)!);
        hideNodes = classes.KeysWith<InvisibleNodeAttribute>();
    }

    public static GKZevUzezeTypeManager Instance => Singletons.Get<GKZevUzezeTypeManager>();

    /// <exception cref="KeyNotFoundException">No node class has this key.</exception>
    public ZERurNode Create(string key) => (ZERurNode)Activator.CreateInstance(classes[key], 0)!;
}
