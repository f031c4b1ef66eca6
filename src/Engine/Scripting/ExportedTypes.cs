using System.Reflection;

namespace Engine.Scripting;

/// <summary>The C# types that the scripts of an environment can use, by full or by simple name.</summary>
/// <remarks>
/// Exporting a generic type exports all types made from it. Scripts can hold objects of other types too, but see only what these
/// inherit from an exported type. Types of whole assemblies are loaded when a script first names them.
/// </remarks>
public sealed class ExportedTypes
{
    static readonly Type[] basic =
    [
        typeof(object), typeof(string), typeof(bool), typeof(byte), typeof(int), typeof(uint), typeof(long), typeof(ulong),
        typeof(float), typeof(double), typeof(DateTime), typeof(TimeSpan), typeof(Array), typeof(Exception),
        typeof(List<>), typeof(Dictionary<,>), typeof(KeyValuePair<,>),
    ];

    static readonly string? collections = typeof(ICollection<>).Namespace;

    readonly string[] preferredNamespaces;
    readonly Dictionary<string, TypeEntry> entries = [];
    readonly HashSet<string> namespaces = [];
    readonly Lazy<Dictionary<string, TypeEntry>> names;
    readonly Lazy<ILookup<string, MethodInfo>> extensions;

    /// <param name="preferredNamespaces">
    /// If several types have the same simple name, those in these namespaces have priority, in this order.
    /// </param>
    public ExportedTypes(params string[] preferredNamespaces)
    {
        this.preferredNamespaces = preferredNamespaces;
        names = new(IndexNames);
        extensions = new(IndexExtensions);
        Add(basic);
    }

    /// <summary>Adds types. Call this before the first script runs.</summary>
    public ExportedTypes Add(params IEnumerable<Type> types) => Add(types.Select(TypeEntry.Of));

    /// <param name="isWanted">Selects types by their full names. Nested types are written as Some.Outer+Inner.</param>
    public ExportedTypes Add(Assembly assembly, Predicate<string> isWanted) =>
        Add(TypeEntry.AllOf(assembly).Where(entry => isWanted(entry.FullName)));

    /// <summary>Adds all types of an assembly that are marked [ForScripts].</summary>
    public ExportedTypes AddMarked(Assembly assembly) =>
        Add(TypeEntry.AllOf(assembly).Where(static entry => entry.IsForScripts));

    /// <summary>Loads all types, which takes a while.</summary>
    public IEnumerable<Type> All => entries.Values.Select(static entry => entry.Type);

    public bool Contains(Type type)
    {
        if (type.IsConstructedGenericType)
            type = type.GetGenericTypeDefinition();
        return type.FullName is { } name && entries.TryGetValue(name, out var entry) && entry.Assembly == type.Assembly;
    }

    /// <summary>Whether values of the member's types can be passed to scripts.</summary>
    public static bool IsSupported(MemberInfo member) => member switch
    {
        FieldInfo field => MemberCompiler.IsSupported(field.FieldType),
        PropertyInfo property => MemberCompiler.IsSupported(property.PropertyType),
        MethodBase method => method.ContainsGenericParameters || MemberCompiler.IsSupported(method),
        _ => true,
    };

    public Type? Find(string name) => names.Value.GetValueOrDefault(name)?.Type;

    public bool IsNamespace(string name) => namespaces.Contains(name);

    /// <summary>
    /// The types whose members scripts see on an object: the nearest exported class, exported interfaces, and collection
    /// interfaces.
    /// </summary>
    public IEnumerable<Type> VisibleTypesOf(Type type)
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

    /// <summary>Extension methods of exported classes.</summary>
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

    /// <summary>
    /// If a name is the full name of one type and the simple name of another, it stands for the first one. If a generic and a
    /// plain type have the same name, it stands for the plain one. Scripts can still find the generic one as Some.Type`1.
    /// </summary>
    Dictionary<string, TypeEntry> IndexNames()
    {
        Dictionary<string, TypeEntry> index = new(entries);
        int Rank(TypeEntry entry) =>
            Array.IndexOf(preferredNamespaces, entry.Namespace) is >= 0 and var rank ? rank : preferredNamespaces.Length;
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
