using System.Text.Json;

namespace Servers;

/// <summary>Keeps records of one kind, each in a readable file of its own, which is never half written.</summary>
public sealed class RecordFolder<T>(string folder) where T : class
{
    public T? Load(string name)
    {
        string file = FileOf(name);
        return File.Exists(file) ? Read(file) : null;
    }

    public IEnumerable<T> LoadAll() => Directory.Exists(folder) ? Directory.GetFiles(folder, "*.json").Select(Read) : [];

    public void Save(string name, T record)
    {
        string file = FileOf(name);
        Directory.CreateDirectory(folder);
        File.WriteAllBytes(file + ".new", JsonSerializer.SerializeToUtf8Bytes(record, Json.Readable));
        File.Move(file + ".new", file, overwrite: true);
    }

    public void Delete(string name) => File.Delete(FileOf(name));

    static T Read(string file) => JsonSerializer.Deserialize<T>(File.ReadAllBytes(file), Json.Readable)
        ?? throw new InvalidDataException($"{file} holds nothing");

    /// <summary>Names come from clients: each gives a plain file name, and no two the same.</summary>
    string FileOf(string name) => Path.Combine(folder, Uri.EscapeDataString(name).Replace(".", "%2E") + ".json");
}
