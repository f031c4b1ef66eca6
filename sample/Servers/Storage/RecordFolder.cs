using System.Text.Json;
using System.Text.Json.Nodes;

namespace Servers;

/// <summary>
/// Keeps records of one kind, each in a readable file of its own, which is never half written. What is damaged or deleted is
/// only set aside, where somebody can still mend it by hand.
/// </summary>
public sealed class RecordFolder<T>(string folder) where T : class
{
    const string Damaged = ".damaged";
    const string Deleted = ".deleted";

    /// <summary>Of all records that are there.</summary>
    public IEnumerable<string> Names => Files("*.json").Select(NameOf);

    /// <summary>Of those that have been set aside, too.</summary>
    public IEnumerable<string> NamesEverUsed => Files("*").Select(NameOf).Distinct();

    /// <summary>Whether there is such a record, damaged or not.</summary>
    public bool Has(string name) => File.Exists(FileOf(name)) || File.Exists(FileOf(name) + Damaged);

    /// <summary>Whether there was such a record, and somebody has deleted it.</summary>
    internal bool IsDeleted(string name) => File.Exists(FileOf(name) + Deleted) && !Has(name);

    /// <returns>None when there is no such record. One that can't be read is set aside.</returns>
    public T? Load(string name)
    {
        string file = FileOf(name);
        if (!File.Exists(file))
            return null;
        try
        {
            byte[] record = File.ReadAllBytes(file);
            if (record.AsSpan().IndexOf("null"u8) < 0)
                return JsonSerializer.Deserialize<T>(record, Json.Readable);
            var json = JsonNode.Parse(record);
            if (RemoveNulls(json))
                Console.Error.WriteLine($"Lists in {file} have places without anything, which are passed over");
            return json.Deserialize<T>(Json.Readable) ?? throw new JsonException("it is empty");
        }
        catch (Exception e) when (e is JsonException or ArgumentException or InvalidOperationException)
        {
            Console.Error.WriteLine($"{file} is damaged, and set aside: {e.Message}");
            Rename(name, Damaged);
            return null;
        }
    }

    /// <summary>When the power fails, the old one or the new one is whole.</summary>
    public void Save(string name, T record) => AtomicFiles.Replace([Write(name, Serialize(record))]);

    public void Delete(string name) => Rename(name, Deleted);

    /// <summary>For good: nobody would want to mend it.</summary>
    public void Remove(string name)
    {
        if (Directory.Exists(folder))
            AtomicFiles.Delete(FileOf(name));
    }

    /// <summary>What the record is like now; whoever writes it down later needn't keep others from changing it.</summary>
    internal static byte[] Serialize(T record) => JsonSerializer.SerializeToUtf8Bytes(record, Json.Readable);

    /// <summary>Only writes a record down; see <see cref="AtomicFiles"/>.</summary>
    /// <returns>Its place.</returns>
    internal string Write(string name, byte[] record)
    {
        string file = FileOf(name);
        Directory.CreateDirectory(folder);
        AtomicFiles.Write(file, record);
        return file;
    }

    static bool RemoveNulls(JsonNode? json) => json switch
    {
        JsonArray list => list.RemoveAll(static one => one == null) > 0 | list.Count(RemoveNulls) > 0,
        JsonObject record => record.Count(part => RemoveNulls(part.Value)) > 0,
        _ => false,
    };

    void Rename(string name, string why) => AtomicFiles.Move(FileOf(name), FileOf(name) + why);

    IEnumerable<string> Files(string pattern) => Directory.Exists(folder) ? Directory.GetFiles(folder, pattern) : [];

    /// <summary>Names come from clients: each gives a plain file name, and no two the same.</summary>
    string FileOf(string name) => Path.Combine(folder, Uri.EscapeDataString(name).Replace(".", "%2E") + ".json");

    static string NameOf(string file) => Uri.UnescapeDataString(Path.GetFileName(file).Split('.')[0]);
}
