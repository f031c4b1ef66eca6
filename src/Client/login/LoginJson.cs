using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Game;

/// <summary>The login service's way with JSON: texts are never null in a request, and keys of answers come in any case.</summary>
static class LoginJson
{
    static readonly JsonSerializerOptions options = new()
    {
        PropertyNameCaseInsensitive = true,
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
    };

    static readonly JsonSerializerOptions requests = new(options) { Converters = { new NeverNull() } };

    public static string Write<T>(T request) => JsonSerializer.Serialize(request, requests);

    /// <exception cref="JsonException">It is no such answer.</exception>
    public static T Read<T>(string answer) where T : class =>
        ReadOrNull<T>(answer) ?? throw new JsonException("the answer is empty");

    public static T? ReadOrNull<T>(string answer) where T : class => JsonSerializer.Deserialize<T>(answer, options);

    /// <summary>Scripts may have set a text to nothing.</summary>
    sealed class NeverNull : JsonConverter<string>
    {
        public override bool HandleNull => true;

        public override string? Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) => reader.GetString();

        public override void Write(Utf8JsonWriter writer, string? value, JsonSerializerOptions options) =>
            writer.WriteStringValue(value ?? "");
    }
}
