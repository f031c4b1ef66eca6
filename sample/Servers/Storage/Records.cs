using System.Text.Json;

namespace Servers;

/// <summary>The records of one kind. Damaged and deleted ones get a kind of their own, and can be restored by hand.</summary>
public sealed class Records<T>(Database database, string kind) where T : class
{
    readonly string damaged = kind + " (damaged)";
    readonly string deleted = kind + " (deleted)";

    public string[] Keys => database.KeysOf(kind);

    /// <summary>All records that aren't damaged.</summary>
    public IEnumerable<(string Key, T Record)> All =>
        from key in Keys let record = Load(key) where record != null select (key, record);

    /// <summary>Includes the keys of damaged and deleted records.</summary>
    public IEnumerable<string> KeysEverUsed => new[] { kind, damaged, deleted }.SelectMany(database.KeysOf).Distinct();

    /// <summary>Whether there is a record with this key, even a damaged one.</summary>
    public bool Has(string key) => (database.Read(kind, key) ?? database.Read(damaged, key)) != null;

    /// <returns>Null if the record is missing or damaged.</returns>
    public T? Load(string key)
    {
        if (database.Read(kind, key) is not { } json)
            return null;
        try
        {
            // The stone gate used to have another name. Elsewhere, this could be a player's name.
            if (kind.EndsWith("rooms", StringComparison.Ordinal))
                json = json.Replace("\"stone_gate\"", "\"stone_fence_gate\"");
            return JsonSerializer.Deserialize<T>(json, Json.Readable) ?? throw new JsonException("It is null.");
        }
        catch (Exception e) when (e is JsonException or ArgumentException or InvalidOperationException)
        {
            Console.Error.WriteLine($"The record {kind}/{key} is damaged: {e.Message}");
            database.Move(kind, key, damaged);
            return null;
        }
    }

    /// <summary>Saves the record about a second later, with all changes until then.</summary>
    public void Save(string key, T record) => database.Change(kind, key, () => JsonSerializer.Serialize(record, Json.Readable));

    /// <summary>Deletes the record, which can still be restored by hand.</summary>
    public void Delete(string key) => database.Move(kind, key, deleted);

    public void DeleteForGood(string key) => database.Change(kind, key, static () => null);
}
