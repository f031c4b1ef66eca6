/*
 * Deserializes JSON with one set of options that extends Json.Options. Whole files go through the
 * generic Read. Single values, whose type is known only at run time, go through the other Read,
 * which reports the name of the value with the error.
 */
using System.Text.Json;
using System.Text.Json.Serialization;
using Engine.Graphics;

namespace Engine.Assets;

/// <summary>Reads assets in JSON. Colours are written as "#rrggbb", and unknown names are errors.</summary>
static class AssetJson
{
    public static readonly JsonSerializerOptions Options = new(Json.Options)
    {
        UnmappedMemberHandling = JsonUnmappedMemberHandling.Disallow,
        Converters = { new ColorConverter() },
    };

    /// <summary>
    /// The JSON text null deserializes to null without an error, so it is made a JsonException
    /// here.
    /// </summary>
    public static T Read<T>(byte[] text) =>
        JsonSerializer.Deserialize<T>(text, Options) ?? throw new JsonException("it is empty");

    /// <summary>
    /// A JSON null gives a null result when the type allows it.
    /// </summary>
    public static object? Read(JsonElement value, Type type, string name)
    {
        try
        {
            return value.Deserialize(type, Options);
        }
        catch (JsonException e)
        {
            throw new AssetException($"\"{name}\" can't be {value.GetRawText()}: {e.Message}", name);
        }
    }

    sealed class ColorConverter : JsonConverter<Color>
    {
        public override Color Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) =>
            reader.TokenType == JsonTokenType.String && Color.TryParse(reader.GetString()!, out var color)
                ? color
                : throw new JsonException("a colour such as \"#ffcc00\" is expected");

        // Packed colours have red in the lowest byte, but it is written first.
        public override void Write(Utf8JsonWriter writer, Color value, JsonSerializerOptions options) =>
            writer.WriteStringValue($"#{System.Buffers.Binary.BinaryPrimitives.ReverseEndianness(value.Packed):x8}");
    }
}
