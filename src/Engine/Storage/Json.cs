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
            new VectorConverter<Vector2>(2, v => new Vector2(v[0], v[1]), (v, n) => { n[0] = v.X; n[1] = v.Y; }),
            new VectorConverter<Vector3>(
                3, v => new Vector3(v[0], v[1], v[2]), (v, n) => { n[0] = v.X; n[1] = v.Y; n[2] = v.Z; }),
            new VectorConverter<Vector4>(
                4, v => new Vector4(v[0], v[1], v[2], v[3]), (v, n) => { n[0] = v.X; n[1] = v.Y; n[2] = v.Z; n[3] = v.W; }),
        },
    };

    /// <summary>Writes a vector as a short list of numbers.</summary>
    sealed class VectorConverter<T>(int size, Func<float[], T> make, Action<T, float[]> take) : JsonConverter<T>
    {
        public override T Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options)
        {
            var numbers = JsonSerializer.Deserialize<float[]>(ref reader, options);
            return numbers?.Length == size ? make(numbers) : throw new JsonException($"{size} numbers expected");
        }

        public override void Write(Utf8JsonWriter writer, T value, JsonSerializerOptions options)
        {
            var numbers = new float[size];
            take(value, numbers);
            writer.WriteRawValue("[" + string.Join(", ", numbers.Select(n => JsonSerializer.Serialize(n, options))) + "]");
        }
    }
}
