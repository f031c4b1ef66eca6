using System.Text.Json.Nodes;
using Engine;

namespace Game;

/// <summary>
/// Saves objects of different classes as texts, together with the keys of their classes. Objects that can't be loaded are kept
/// and saved again, because a later version may be able to load them.
/// </summary>
public sealed class SavedParts
{
    readonly List<(string Type, string Text)> damaged = [];

    /// <summary>Loads all objects. If one of them is damaged, an error is logged, and the others are still loaded.</summary>
    /// <param name="owner">The name to use in error messages.</param>
    /// <param name="create">Creates an object from the key of its class.</param>
    /// <param name="add">Receives each loaded object. If it throws an exception, the object counts as damaged.</param>
    public void Load<T>(string owner, IReadOnlyList<string> types, IReadOnlyList<string> texts, Func<string, T> create, Action<T> add)
        where T : notnull
    {
        damaged.Clear();
        for (int i = 0; i < texts.Count; i++)
        {
            string key = i < types.Count ? types[i] : "";
            try
            {
                var created = create(key);
                SavedObject.Read(created is IMigrated part ? Migrate(part, texts[i]) : texts[i], created);
                add(created);
            }
            catch (Exception e)
            {
                Log.Error($"\"{owner}\" contains an object that can't be loaded: {key}", e);
                damaged.Add((key, texts[i]));
            }
        }
    }

    public (string[] Types, string[] Texts) Save(IEnumerable<(string Type, object Part)> parts)
    {
        var all = parts.Select(part => (part.Type, Text: SavedObject.Write(part.Part))).Concat(damaged).ToList();
        return ([.. all.Select(part => part.Type)], [.. all.Select(part => part.Text)]);
    }

    static string Migrate(IMigrated part, string text)
    {
        var saved = JsonNode.Parse(text)!.AsObject();
        part.Migrate(saved);
        return saved.ToJsonString();
    }
}

/// <summary>An object whose saved format has changed.</summary>
public interface IMigrated
{
    /// <summary>Converts saved data from the old format, if necessary.</summary>
    void Migrate(JsonObject saved);
}
