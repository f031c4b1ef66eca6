using System.Reflection;
using System.Runtime.CompilerServices;

namespace Engine.Scripting;

/// <summary>The C# types that the scripts of an environment can reach, by full or by simple name.</summary>
/// <remarks>
/// A type of a generic definition that is listed is exported too. Objects of other types still pass through scripts, which
/// then see what they inherit from an exported type.
/// </remarks>
public sealed class ExportedTypes
{
    /// <summary>Plain values, collections and what every object and exception has: exported to all scripts.</summary>
    static readonly Type[] Basic =
    [
        typeof(object), typeof(string), typeof(bool), typeof(byte), typeof(int), typeof(uint), typeof(long), typeof(ulong),
        typeof(float), typeof(double), typeof(Array), typeof(Exception),
        typeof(List<>), typeof(Dictionary<,>), typeof(KeyValuePair<,>),
    ];

    readonly HashSet<Type> types;
    readonly Dictionary<string, Type> byName = [];
    readonly HashSet<string> namespaces = [];
    readonly ILookup<string, MethodInfo> extensions;

    /// <param name="exported">The types besides the basic ones.</param>
    /// <param name="order">
    /// The namespaces in which a simple name is looked for first; types elsewhere follow in the order given.
    /// </param>
    public ExportedTypes(IEnumerable<Type> exported, params string[] order)
    {
        Type[] all = [.. exported.Concat(Basic).Distinct()];
        types = [.. all];
        foreach (var type in all)
        {
            byName.TryAdd(FullName(type), type);
            string space = type.Namespace ?? "";
            while (space.Length > 0 && namespaces.Add(space))
                space = space[..Math.Max(space.LastIndexOf('.'), 0)];
        }

        int Rank(Type type) => Array.IndexOf(order, type.Namespace) is >= 0 and var rank ? rank : order.Length;
        foreach (var type in all.Where(t => !t.IsNested).OrderBy(Rank))
            byName.TryAdd(PlainName(type), type);
        extensions = all.Where(IsExtension).SelectMany(t => t.GetMethods()).Where(IsExtension).ToLookup(m => m.Name);
    }

    public bool Contains(Type type) =>
        types.Contains(type) || type.IsConstructedGenericType && types.Contains(type.GetGenericTypeDefinition());

    public Type? Find(string name) => byName.GetValueOrDefault(name);

    public bool IsNamespace(string name) => namespaces.Contains(name);

    /// <summary>What scripts see of an object: its nearest exported class, then the exported interfaces.</summary>
    public IEnumerable<Type> PartsOf(Type type)
    {
        for (Type? ancestor = type; ancestor != null; ancestor = ancestor.BaseType)
        {
            if (Contains(ancestor) || ancestor.IsArray || typeof(Delegate).IsAssignableFrom(ancestor))
            {
                yield return ancestor;
                break;
            }
        }
        foreach (var contract in type.GetInterfaces().Where(Contains))
            yield return contract;
    }

    /// <summary>Methods of exported static classes that scripts call as if the object had them.</summary>
    public IEnumerable<MethodInfo> ExtensionsOf(Type type, string name) =>
        extensions[name].Where(m => m.GetParameters()[0].ParameterType.IsAssignableFrom(type));

    static bool IsExtension(MemberInfo member) => member.IsDefined(typeof(ExtensionAttribute), false);

    static string FullName(Type type)
    {
        string name = PlainName(type);
        return type.DeclaringType is { } outer ? FullName(outer) + '.' + name
            : string.IsNullOrEmpty(type.Namespace) ? name
            : type.Namespace + '.' + name;
    }

    /// <summary>The name as it stands in source: List, not List`1.</summary>
    static string PlainName(Type type) => type.Name.Split('`')[0];
}
