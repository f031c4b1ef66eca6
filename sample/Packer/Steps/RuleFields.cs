using System.Reflection;
using System.Text.Json;
using System.Text.Json.Serialization.Metadata;
using Mono.Cecil;
using Packer.Rules;
using Servers;

namespace Packer.Steps;

/// <summary>
/// Finds misspelt fields and values in the rules. The servers and the packer each read only their part of a file, and would ignore the rest.
/// </summary>
public sealed class RuleFields : Step
{
    /// <summary>By file: the types as which the servers read it.</summary>
    static readonly ILookup<string, Type> serverTypes = FindTypes(typeof(Realm).Assembly, nameof(Json.Table));

    /// <summary>By file: the types as which the packer reads it.</summary>
    static readonly ILookup<string, Type> packerTypes = FindTypes(typeof(RuleFolder).Assembly, nameof(RuleFolder.Read));

    /// <summary>The jobs' names contain the version of the servers, so that they run again when the servers' types may have changed.</summary>
    public override IEnumerable<Job> Find(SourceFolder content) => content.In(RuleFolder.Folder, ".json").Select(file =>
        new Job($"fields of {file.Path} for servers {typeof(Realm).Module.ModuleVersionId}", [file], _ => Check(file)));

    static void Check(SourceFile file)
    {
        string name = Path.GetFileNameWithoutExtension(file.Path);
        foreach (var type in serverTypes[name])
            JsonSerializer.Deserialize(file.Text, type, Json.Readable);
        CheckFields(file, JsonSerializer.Deserialize<JsonElement>(file.Text, Json.Readable), [.. serverTypes[name], .. packerTypes[name]]);
    }

    /// <param name="types">Everything as which this part of the file is read.</param>
    static void CheckFields(SourceFile file, JsonElement part, Type[] types)
    {
        var readers = Array.ConvertAll(types, Json.Readable.GetTypeInfo);
        if (Array.Exists(readers, reader => reader.Kind == JsonTypeInfoKind.None))
            return; // A single value, or something that checks its fields by itself.
        Type[] elementTypes = [.. readers.Select(reader => reader.ElementType).OfType<Type>()];
        if (part.ValueKind == JsonValueKind.Array)
        {
            foreach (var element in part.EnumerateArray())
                CheckFields(file, element, elementTypes);
        }
        else if (part.ValueKind == JsonValueKind.Object)
        {
            foreach (var field in part.EnumerateObject())
            {
                var properties = readers.SelectMany(reader => reader.Properties).Where(property => property.Name == field.Name);
                Type[] fieldTypes = [.. elementTypes, .. properties.Select(property => property.PropertyType)];
                if (fieldTypes.Length == 0)
                    throw file.Error($"Neither the servers nor the packer know the field \"{field.Name}\"", $"\"{field.Name}\"");
                CheckFields(file, field.Value, fieldTypes);
            }
        }
    }

    /// <summary>Finds all calls such as <c>Table&lt;Limits&gt;("limits")</c>, so that nobody has to keep a list of them.</summary>
    static ILookup<string, Type> FindTypes(Assembly assembly, string method)
    {
        using var module = ModuleDefinition.ReadModule(assembly.Location);
        var calls =
            from type in module.GetTypes()
            from caller in type.Methods
            where caller.HasBody
            from instruction in caller.Body.Instructions
            where instruction is { Operand: GenericInstanceMethod called, Previous.Operand: string } && called.Name == method
            select (File: (string)instruction.Previous.Operand, Token: ((GenericInstanceMethod)instruction.Operand).MetadataToken.ToInt32());
        return calls.ToLookup(call => call.File, call => assembly.ManifestModule.ResolveMethod(call.Token)!.GetGenericArguments()[0]);
    }
}
