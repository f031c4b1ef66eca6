using System.Text.Json;
using System.Text.Json.Serialization;

namespace Servers;

/// <summary>A record in which each <see cref="RoomSystem"/> can save a part of its own. Unknown parts are kept unchanged.</summary>
public abstract record RecordWithParts
{
    /// <summary>For the serializer only; use <see cref="Part"/>. Values are JSON until their part is requested.</summary>
    [JsonExtensionData]
    public Dictionary<string, object> Parts { get; init; } = [];

    /// <summary>The part with this name in the saved record. If there is none, or it is damaged, a new one is added.</summary>
    public T Part<T>(string name) where T : class, new()
    {
        object? part = Parts.GetValueOrDefault(name);
        if (part is T existing)
            return existing;
        var result = new T();
        try
        {
            result = (part as JsonElement?)?.Deserialize<T>(Json.Readable) ?? result;
        }
        catch (JsonException e)
        {
            Console.Error.WriteLine($"\"{name}\" in a record is damaged. It is renamed, and a new one is added: {e.Message}");
            Parts[name + " (damaged)"] = part!;
        }
        Parts[name] = result;
        return result;
    }
}
