using System.Text.Json;
using System.Text.Json.Serialization;

namespace Servers;

/// <summary>A record in which each <see cref="RoomSystem"/> can save a part of its own. Parts that nobody reads are kept unchanged.</summary>
public abstract record RecordWithParts
{
    /// <summary>Of use to the file only: what was read, or what has been asked for since.</summary>
    [JsonExtensionData]
    public Dictionary<string, object> Parts { get; init; } = [];

    /// <summary>
    /// What changes in it is kept with the record. At first, and when it can't be read, it is new. Rooms ask about each other's players, too.
    /// </summary>
    /// <param name="name">Stands in the file.</param>
    public T Part<T>(string name) where T : class, new()
    {
        lock (Parts)
        {
            object? part = Parts.GetValueOrDefault(name);
            if (part is T known)
                return known;
            var made = new T();
            try
            {
                made = (part as JsonElement?)?.Deserialize<T>(Json.Readable) ?? made;
            }
            catch (JsonException e)
            {
                Console.Error.WriteLine($"\"{name}\" of a record is damaged, and kept beside a new one: {e.Message}");
                Parts[name + " (damaged)"] = part!;
            }
            Parts[name] = made;
            return made;
        }
    }
}
