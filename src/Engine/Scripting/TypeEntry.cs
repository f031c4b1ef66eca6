using System.Reflection;
using System.Reflection.Metadata;
using System.Runtime.CompilerServices;

namespace Engine.Scripting;

/// <summary>What is known of a type by its name alone. Loading the thousands of a game takes a tenth of a second.</summary>
sealed class TypeEntry(Assembly assembly, string fullName, string space, bool hasExtensions, bool isForScripts)
{
    Type? type;

    public Assembly Assembly => assembly;
    public string FullName => fullName;
    public string Namespace => space;

    /// <summary>Whether its methods can be called as those of other objects.</summary>
    public bool HasExtensions => hasExtensions;

    /// <summary>Whether the type itself says that scripts may have it.</summary>
    public bool IsForScripts => isForScripts;

    public bool IsNested => fullName.Contains('+');
    public bool IsGeneric => fullName.Contains('`');

    public Type Type => type ??= assembly.GetType(fullName, throwOnError: true)!;

    /// <summary>The full name as it stands in source: Some.Outer.List, not Some.Outer+List`1.</summary>
    public string ScriptName { get; } = string.Join('.', fullName.Split('+').Select(part => part.Split('`')[0]));

    public static TypeEntry Of(Type type) =>
        new(type.Assembly, type.FullName!, type.Namespace ?? "", IsExtension(type), IsMarked(type)) { type = type };

    public static bool IsExtension(MemberInfo member) => member.IsDefined(typeof(ExtensionAttribute), false);

    static bool IsMarked(Type type) => type.IsDefined(typeof(ForScriptsAttribute), false);

    public static unsafe List<TypeEntry> AllOf(Assembly assembly)
    {
        if (!assembly.TryGetRawMetadata(out byte* start, out int length))
            throw new ArgumentException($"{assembly} has no metadata", nameof(assembly));
        var reader = new MetadataReader(start, length);
        List<TypeEntry> entries = [];
        foreach (var handle in reader.TypeDefinitions)
        {
            var definition = reader.GetTypeDefinition(handle);
            string name = NameOf(reader, definition);
            if (!name.Contains('<')) // made by the compiler
            {
                var marks = MarksOf(reader, definition);
                entries.Add(new TypeEntry(assembly, name, SpaceOf(reader, definition),
                    marks.Contains(nameof(ExtensionAttribute)), marks.Contains(nameof(ForScriptsAttribute))));
            }
        }
        return entries;
    }

    static string NameOf(MetadataReader reader, TypeDefinition definition)
    {
        string name = reader.GetString(definition.Name);
        string space = reader.GetString(definition.Namespace);
        if (definition.GetDeclaringType() is { IsNil: false } outer)
            return NameOf(reader, reader.GetTypeDefinition(outer)) + '+' + name;
        return space.Length > 0 ? space + '.' + name : name;
    }

    static string SpaceOf(MetadataReader reader, TypeDefinition definition) =>
        definition.GetDeclaringType() is { IsNil: false } outer
            ? SpaceOf(reader, reader.GetTypeDefinition(outer))
            : reader.GetString(definition.Namespace);

    static string[] MarksOf(MetadataReader reader, TypeDefinition definition) =>
    [
        .. from handle in definition.GetCustomAttributes()
           let constructor = reader.GetCustomAttribute(handle).Constructor
           where constructor.Kind == HandleKind.MemberReference
           let mark = reader.GetMemberReference((MemberReferenceHandle)constructor).Parent
           where mark.Kind == HandleKind.TypeReference
           select reader.GetString(reader.GetTypeReference((TypeReferenceHandle)mark).Name),
    ];
}
