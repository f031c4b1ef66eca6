using System.Reflection;

namespace Engine.Scripting;

/// <summary>The C# types that the scripts of an environment can reach, by full or by simple name.</summary>
/// <remarks>
/// A type of a generic definition that is exported is exported too. Objects of other types still pass through scripts, which
/// then see what they inherit from an exported type. Types of whole assemblies are loaded when a script names them.
/// </remarks>
public sealed class ExportedTypes
{
    /// <summary>Plain values, collections and what every object and exception has: exported to all scripts.</summary>
    static readonly Type[] basic =
    [
        typeof(object), typeof(string), typeof(bool), typeof(byte), typeof(int), typeof(uint), typeof(long), typeof(ulong),
        typeof(float), typeof(double), typeof(DateTime), typeof(TimeSpan), typeof(Array), typeof(Exception),
        typeof(List<>), typeof(Dictionary<,>), typeof(KeyValuePair<,>),
    ];

    static readonly string? collections = typeof(ICollection<>).Namespace;

    readonly string[] order;
    readonly Dictionary<string, TypeEntry> entries = [];
    readonly HashSet<string> namespaces = [];
    readonly Lazy<Dictionary<string, TypeEntry>> names;
    readonly Lazy<ILookup<string, MethodInfo>> extensions;

    /// <param name="order">
    /// The namespaces in which a simple name is looked for first; types elsewhere follow in the order in which they were added.
    /// </param>
    public ExportedTypes(params string[] order)
    {
        this.order = order;
        names = new(IndexNames);
        extensions = new(IndexExtensions);
        Add(basic);
    }

    /// <summary>Adds types; everything must be added before the first script asks.</summary>
    public ExportedTypes Add(params IEnumerable<Type> types) => Add(types.Select(TypeEntry.Of));

    /// <summary>Adds the types of an assembly whose full names are wanted, nested ones as Some.Outer+Inner.</summary>
    public ExportedTypes Add(Assembly assembly, Predicate<string> isWanted) =>
        Add(TypeEntry.AllOf(assembly).Where(entry => isWanted(entry.FullName)));

    /// <summary>Adds the types of an assembly that are marked as for scripts.</summary>
    public ExportedTypes AddMarked(Assembly assembly) =>
        Add(TypeEntry.AllOf(assembly).Where(static entry => entry.IsForScripts));

    /// <summary>All of them, which takes a while to load.</summary>
    public IEnumerable<Type> All => entries.Values.Select(static entry => entry.Type);

    public bool Contains(Type type)
    {
        if (type.IsConstructedGenericType)
            type = type.GetGenericTypeDefinition();
        return type.FullName is { } name && entries.TryGetValue(name, out var entry) && entry.Assembly == type.Assembly;
    }

    /// <summary>Whether scripts can use a member of an exported type, as far as its own types go.</summary>
    public static bool Passes(MemberInfo member) => member switch
    {
        FieldInfo field => MemberCompiler.Passes(field.FieldType),
        PropertyInfo property => MemberCompiler.Passes(property.PropertyType),
        MethodBase method => method.ContainsGenericParameters || MemberCompiler.Passes(method),
        _ => true,
    };

    public Type? Find(string name) => names.Value.GetValueOrDefault(name)?.Type;

    public bool IsNamespace(string name) => namespaces.Contains(name);

    /// <summary>What scripts see of an object: its nearest exported class, then the exported interfaces and those of collections.</summary>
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
        foreach (var contract in type.GetInterfaces().Where(contract => Contains(contract) || contract.Namespace == collections))
            yield return contract;
    }

    /// <summary>Methods of exported static classes that scripts call as if the object had them.</summary>
    public IEnumerable<MethodInfo> ExtensionsOf(Type type, string name) =>
        extensions.Value[name].Where(m => m.GetParameters()[0].ParameterType.IsAssignableFrom(type));

    ExportedTypes Add(IEnumerable<TypeEntry> added)
    {
        foreach (var entry in added)
        {
            entries.TryAdd(entry.FullName, entry);
            string space = entry.Namespace;
            while (space.Length > 0 && namespaces.Add(space))
                space = space[..Math.Max(space.LastIndexOf('.'), 0)];
        }
        return this;
    }

    /// <summary>No simple name hides a full one, and no generic type a plain one: that is still found as Some.Type`1.</summary>
    Dictionary<string, TypeEntry> IndexNames()
    {
        Dictionary<string, TypeEntry> index = new(entries);
        int Rank(TypeEntry entry) => Array.IndexOf(order, entry.Namespace) is >= 0 and var rank ? rank : order.Length;
        TypeEntry[] plainFirst = [.. entries.Values.OrderBy(entry => entry.IsGeneric)];
        foreach (var entry in plainFirst)
            index.TryAdd(entry.ScriptName, entry);
        foreach (var entry in plainFirst.Where(entry => !entry.IsNested).OrderBy(Rank))
            index.TryAdd(entry.ScriptName[(entry.ScriptName.LastIndexOf('.') + 1)..], entry);
        return index;
    }

    ILookup<string, MethodInfo> IndexExtensions() => entries.Values
        .Where(entry => entry.HasExtensions)
        .SelectMany(entry => entry.Type.GetMethods(BindingFlags.Public | BindingFlags.Static))
        .Where(TypeEntry.IsExtension)
        .ToLookup(method => method.Name);
}
