using System.Text.Json;
using System.Text.Json.Nodes;

namespace Servers;

/// <summary>The records of one kind. Damaged and deleted ones are set aside under a kind of their own, where they can be repaired by hand.</summary>
public sealed class Records<T>(Database database, string kind) where T : class
{
    readonly string damaged = kind + " (damaged)";
    readonly string deleted = kind + " (deleted)";

    public string[] Keys => database.KeysOf(kind);

    /// <summary>All of them, without damaged ones.</summary>
    public IEnumerable<(string Key, T Record)> All =>
        from key in Keys let record = Load(key) where record != null select (key, record);

    /// <summary>With those of damaged and deleted records.</summary>
    public IEnumerable<string> KeysEverUsed => new[] { kind, damaged, deleted }.SelectMany(database.KeysOf).Distinct();

    /// <summary>Whether there is such a record, damaged or not.</summary>
    public bool Has(string key) => (database.Read(kind, key) ?? database.Read(damaged, key)) != null;

    /// <returns>Null when there is no such record, or it can't be read. It is set aside then.</returns>
    public T? Load(string key)
    {
        if (database.Read(kind, key) is not { } json)
            return null;
        try
        {
            if (!json.Contains("null"))
                return JsonSerializer.Deserialize<T>(json, Json.Readable);
            var record = JsonNode.Parse(json);
            if (DropNulls(record))
                Console.Error.WriteLine($"{kind}/{key} has lists with empty places, which are skipped");
            return record.Deserialize<T>(Json.Readable) ?? throw new JsonException("it is empty");
        }
        catch (Exception e) when (e is JsonException or ArgumentException or InvalidOperationException)
        {
            Console.Error.WriteLine($"{kind}/{key} is damaged, and set aside: {e.Message}");
            SetAside(key, json, damaged);
            return null;
        }
    }

    /// <summary>Saves a new record at once, for what a player must be able to rely on. The disk takes a moment.</summary>
    /// <exception cref="IOException">The disk refuses it.</exception>
    public void Add(string key, T record) => database.Add(kind, key, JsonSerializer.Serialize(record, Json.Readable));

    /// <summary>The record is saved as it is when all others are, about a second later.</summary>
    public void Save(string key, T record) => database.Change(kind, key, () => JsonSerializer.Serialize(record, Json.Readable));

    public void Delete(string key)
    {
        if (database.Read(kind, key) is { } json)
            SetAside(key, json, deleted);
    }

    /// <summary>Deletes the record for good: nobody would want it back.</summary>
    public void Remove(string key) => database.Change(kind, key, static () => null);

    void SetAside(string key, string json, string where)
    {
        database.Change(where, key, () => json);
        Remove(key);
    }

    static bool DropNulls(JsonNode? json) => json switch
    {
        JsonArray list => list.RemoveAll(static one => one == null) > 0 | list.Count(DropNulls) > 0,
        JsonObject record => record.Count(part => DropNulls(part.Value)) > 0,
        _ => false,
    };
}
