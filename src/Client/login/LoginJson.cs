using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Game;

/// <summary>JSON for the login service: texts in requests are never null, and keys in responses can be in upper or lower case.</summary>
static class LoginJson
{
    static readonly JsonSerializerOptions options = new()
    {
        PropertyNameCaseInsensitive = true,
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
    };

    static readonly JsonSerializerOptions requestOptions = new(options) { Converters = { new NeverNull() } };

    public static string Write<T>(T request) => JsonSerializer.Serialize(request, requestOptions);

    /// <exception cref="JsonException">The response is invalid.</exception>
    public static T Read<T>(string response) where T : class =>
        ReadOrNull<T>(response) ?? throw new JsonException("the response is empty");

    public static T? ReadOrNull<T>(string response) where T : class => JsonSerializer.Deserialize<T>(response, options);

    /// <summary>Scripts may have set a text to null.</summary>
    sealed class NeverNull : JsonConverter<string>
    {
        public override bool HandleNull => true;

        public override string? Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) => reader.GetString();

        public override void Write(Utf8JsonWriter writer, string? value, JsonSerializerOptions options) =>
            writer.WriteStringValue(value ?? "");
    }
}
