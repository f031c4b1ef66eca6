using System.Text.Json;
using System.Text.Json.Serialization;

namespace Servers;

/// <summary>How the servers read and write JSON: so that people can read it, too.</summary>
static class Json
{
    public static JsonSerializerOptions Readable { get; } = new()
    {
        WriteIndented = true,
        AllowTrailingCommas = true,
        ReadCommentHandling = JsonCommentHandling.Skip,
        RespectNullableAnnotations = true,
        PropertyNamingPolicy = JsonNamingPolicy.CamelCase,
        Converters = { new MessageConverter(), new JsonStringEnumConverter(JsonNamingPolicy.CamelCase) },
    };

    /// <summary>Reads a file of rules, from the content or beside the code.</summary>
    public static T Table<T>(string name)
    {
        using var file = typeof(Json).Assembly.GetManifestResourceStream(name + ".json")!;
        return JsonSerializer.Deserialize<T>(file, Readable)!;
    }
}
