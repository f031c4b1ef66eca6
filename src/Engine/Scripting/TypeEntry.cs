/*
 * Lists the types of an assembly by reading its raw metadata, so that names and markers are known
 * before any type is loaded. AllOf caches the result of Read per assembly, and Read combines the
 * name, namespace and attributes that its helpers find for each definition. Only the Type property
 * loads the real type, on first use. Of goes the other way and describes a type that is already
 * loaded.
 */
using System.Collections.Concurrent;
using System.Reflection;
using System.Reflection.Metadata;
using System.Runtime.CompilerServices;

namespace Engine.Scripting;

/// <summary>Describes a type from its metadata, without loading it. Loading the thousands of types in a game takes 0.1 s.</summary>
sealed class TypeEntry(Assembly assembly, string fullName, string space, bool hasExtensions, bool isForScripts)
{
    /// <summary>
    /// Callers of AllOf share these lists, so they must not change them.
    /// </summary>
    static readonly ConcurrentDictionary<Assembly, List<TypeEntry>> entriesByAssembly = [];

    Type? type;

    public Assembly Assembly => assembly;
    public string FullName => fullName;
    public string Namespace => space;

    public bool HasExtensions => hasExtensions;

    public bool IsForScripts => isForScripts;

    public bool IsNested => fullName.Contains('+');
    /// <summary>
    /// Also true for a type nested in a generic one, such as Outer`1+Inner.
    /// </summary>
    public bool IsGeneric => fullName.Contains('`');

    public Type Type => type ??= assembly.GetType(fullName, throwOnError: true)!;

    /// <summary>The full name as in source code: Some.Outer.List, not Some.Outer+List`1.</summary>
    public string ScriptName { get; } = string.Join('.', fullName.Split('+').Select(part => part.Split('`')[0]));

    /// <summary>
    /// Sets the type right away, so the Type property needs no lookup by name.
    /// </summary>
    public static TypeEntry Of(Type type) =>
        new(type.Assembly, type.FullName!, type.Namespace ?? "", IsExtension(type), IsMarked(type)) { type = type };

    public static bool IsExtension(MemberInfo member) => member.IsDefined(typeof(ExtensionAttribute), false);

    static bool IsMarked(Type type) => type.IsDefined(typeof(ForScriptsAttribute), false);

    /// <summary>
    /// Threads that ask at the same time may each run Read, but all get the one list that was
    /// stored.
    /// </summary>
    public static List<TypeEntry> AllOf(Assembly assembly) => entriesByAssembly.GetOrAdd(assembly, Read);

    static unsafe List<TypeEntry> Read(Assembly assembly)
    {
        if (!assembly.TryGetRawMetadata(out byte* start, out int length))
            throw new ArgumentException($"{assembly} has no metadata", nameof(assembly));
        var reader = new MetadataReader(start, length);
        List<TypeEntry> entries = [];
        foreach (var handle in reader.TypeDefinitions)
        {
            var definition = reader.GetTypeDefinition(handle);
            string name = NameOf(reader, definition);
            // The name includes the outer types, so types nested in generated ones are skipped
            // too, as is the <Module> entry.
            if (!name.Contains('<')) // The compiler uses '<' in the names of types that it generates.
            {
                var attributes = AttributeNamesOf(reader, definition);
                entries.Add(new TypeEntry(assembly, name, SpaceOf(reader, definition),
                    attributes.Contains(nameof(ExtensionAttribute)), attributes.Contains(nameof(ForScriptsAttribute))));
            }
        }
        return entries;
    }

    /// <summary>
    /// Builds the form that Assembly.GetType expects, outermost type first: Some.Outer+List`1.
    /// </summary>
    static string NameOf(MetadataReader reader, TypeDefinition definition)
    {
        string name = reader.GetString(definition.Name);
        string space = reader.GetString(definition.Namespace);
        if (definition.GetDeclaringType() is { IsNil: false } outer)
            return NameOf(reader, reader.GetTypeDefinition(outer)) + '+' + name;
        return space.Length > 0 ? space + '.' + name : name;
    }

    /// <summary>
    /// Metadata stores no namespace for a nested type, so it comes from the outermost one.
    /// </summary>
    static string SpaceOf(MetadataReader reader, TypeDefinition definition) =>
        definition.GetDeclaringType() is { IsNil: false } outer
            ? SpaceOf(reader, reader.GetTypeDefinition(outer))
            : reader.GetString(definition.Namespace);

    /// <summary>
    /// An attribute class from another assembly appears as a member reference whose parent is a
    /// type reference. Its name is read from there, without the namespace and without creating the
    /// attribute.
    /// </summary>
    static string[] AttributeNamesOf(MetadataReader reader, TypeDefinition definition) =>
    [
        .. from handle in definition.GetCustomAttributes()
           let constructor = reader.GetCustomAttribute(handle).Constructor
           where constructor.Kind == HandleKind.MemberReference
           let attribute = reader.GetMemberReference((MemberReferenceHandle)constructor).Parent
           where attribute.Kind == HandleKind.TypeReference
           select reader.GetString(reader.GetTypeReference((TypeReferenceHandle)attribute).Name),
    ];
}
