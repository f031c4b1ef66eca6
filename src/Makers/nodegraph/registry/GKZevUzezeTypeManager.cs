using System.Reflection;
using Game;

namespace ZERur;

/// <summary>All node classes by their keys, with what they say of themselves. Saved graphs create no others.</summary>
public sealed class GKZevUzezeTypeManager
{
    static GKZevUzezeTypeManager? _instance;

    public readonly Dictionary<string, Dictionary<string, NodeTypeTreeAttribute>> typeAttributeDict = [];
    public readonly Dictionary<string, Dictionary<string, NodeDescriptionAttribute>> desAttributeDict = [];
    public readonly List<string> hideNodes = [];
    public readonly Dictionary<string, Assembly> typeAssemblyDict = [];

    GKZevUzezeTypeManager()
    {
        foreach (var type in ClassKeys.DerivedFrom(typeof(ZERurNode)))
        {
            string key = ClassKeys.Of(type);
            typeAssemblyDict.Add(key, type.Assembly);
            if (type.GetCustomAttributes<NodeTypeTreeAttribute>(inherit: false).ToDictionary(one => one.lang) is { Count: > 0 } places)
                typeAttributeDict.Add(key, places);
            if (type.GetCustomAttributes<NodeDescriptionAttribute>(inherit: false).ToDictionary(one => one.lang) is { Count: > 0 } texts)
                desAttributeDict.Add(key, texts);
            if (type.IsDefined(typeof(InvisibleNodeAttribute), inherit: false))
                hideNodes.Add(key);
        }
    }

    public static GKZevUzezeTypeManager Instance => _instance ??= new GKZevUzezeTypeManager();

    /// <exception cref="KeyNotFoundException">No node class has this key.</exception>
    public ZERurNode Create(string key) =>
        (ZERurNode)Activator.CreateInstance(typeAssemblyDict[key].GetType(key.TrimStart('.'), throwOnError: true)!, 0)!;
}
