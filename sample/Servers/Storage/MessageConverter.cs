/*
 * Passes each message between System.Text.Json and Protobuf as raw JSON text, for whatever is
 * serialized with Json.Readable.
 */
using System.Text.Json;
using System.Text.Json.Serialization;
using Google.Protobuf;

namespace Servers;

/// <summary>Reads and writes the protocol messages in saved records, in Protobuf's JSON format.</summary>
sealed class MessageConverter : JsonConverter<IMessage>
{
    static readonly JsonParser parser = new(JsonParser.Settings.Default.WithIgnoreUnknownFields(true));

    /// <summary>
    /// The inherited check accepts only IMessage itself; Read needs concrete classes that it can
    /// instantiate.
    /// </summary>
    public override bool CanConvert(Type type) => type.IsAssignableTo(typeof(IMessage)) && !type.IsAbstract;

    public override IMessage Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options)
    {
        using var json = JsonDocument.ParseValue(ref reader);
        // Needed only for its descriptor, which tells the parser what message to build.
        var empty = (IMessage)Activator.CreateInstance(type)!;
        try
        {
            return parser.Parse(json.RootElement.GetRawText(), empty.Descriptor);
        }
        catch (Exception e) when (e is InvalidProtocolBufferException or InvalidJsonException)
        {
            // Records.Load catches JsonException, not Protobuf's own exceptions, to set a damaged
            // record aside.
            throw new JsonException(e.Message, e);
        }
    }

    public override void Write(Utf8JsonWriter writer, IMessage message, JsonSerializerOptions options) =>
        writer.WriteRawValue(JsonFormatter.Default.Format(message));
}
