using System.Numerics;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Engine;

/// <summary>
/// Plain records as readable JSON. The same record always gives the same text: fields and settable properties in the
/// order in which the type declares them.
/// </summary>
public static class Json
{
    public static readonly JsonSerializerOptions Options = Create(indented: true);
    static readonly JsonSerializerOptions compact = Create(indented: false);

    public static string Write<T>(T record, bool indented = false) =>
        JsonSerializer.Serialize(record, indented ? Options : compact);

    /// <exception cref="JsonException">The text is no JSON, or not that of such a record.</exception>
    public static T? Read<T>(string text) => JsonSerializer.Deserialize<T>(text, Options);

    public static object? Read(Type type, string text) => JsonSerializer.Deserialize(text, type, Options);

    static JsonSerializerOptions Create(bool indented) => new()
    {
        WriteIndented = indented,
        IncludeFields = true,
        IgnoreReadOnlyProperties = true,
        AllowTrailingCommas = true,
        ReadCommentHandling = JsonCommentHandling.Skip,
        NumberHandling = JsonNumberHandling.AllowNamedFloatingPointLiterals,
        // The text is for people and files, never for a web page.
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
        Converters =
        {
            new JsonStringEnumConverter(),
            new VectorConverter<Vector2>(2),
            new VectorConverter<Vector3>(3),
            new VectorConverter<Vector4>(4),
        },
    };

    /// <summary>Writes a vector as a short list of numbers.</summary>
    sealed class VectorConverter<T>(int size) : JsonConverter<T> where T : unmanaged
    {
        public override T Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options)
        {
            var numbers = JsonSerializer.Deserialize<float[]>(ref reader, options);
            return numbers?.Length == size ? Floats.To<T>(numbers) : throw new JsonException($"{size} numbers expected");
        }

        public override void Write(Utf8JsonWriter writer, T value, JsonSerializerOptions options) =>
            writer.WriteRawValue("[" + string.Join(", ", Floats.Of(value).Select(n => JsonSerializer.Serialize(n, options))) + "]");
    }
}
