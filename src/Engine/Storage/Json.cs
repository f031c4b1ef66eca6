using System.Numerics;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Engine;

/// <summary>
/// Reads and writes objects as JSON. The text only depends on the object's values: fields and settable properties are in the
/// order of their declaration.
/// </summary>
public static class Json
{
    public static readonly JsonSerializerOptions Options = Create(indented: true);
    static readonly JsonSerializerOptions compact = Create(indented: false);

    public static string Write<T>(T record, bool indented = false) =>
        JsonSerializer.Serialize(record, indented ? Options : compact);

    /// <exception cref="JsonException">The text isn't valid JSON, or doesn't match the type.</exception>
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
        // The text is never part of a web page, so this encoder is safe.
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
        Converters =
        {
            new JsonStringEnumConverter(),
            new VectorConverter<Vector2>(2),
            new VectorConverter<Vector3>(3),
            new VectorConverter<Vector4>(4),
        },
    };

    /// <summary>Stores vectors as lists of numbers.</summary>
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
