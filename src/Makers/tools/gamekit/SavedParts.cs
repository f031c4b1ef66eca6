using System.Text.Json.Nodes;
using Engine;

namespace Game;

/// <summary>
/// Saves things of several classes as texts, with the key of each one's class beside its text. What can't be read now may be
/// read by a later version, so it is saved again as it is.
/// </summary>
public sealed class SavedParts
{
    readonly List<(string Type, string Text)> unread = [];

    /// <summary>One bad text costs only what it says.</summary>
    /// <param name="owner">What the log calls the whole.</param>
    /// <param name="create">Makes an object of the class with this key.</param>
    /// <param name="add">Is given each thing once it is read, and may refuse it by an exception.</param>
    public void Load<T>(string owner, IReadOnlyList<string> types, IReadOnlyList<string> texts, Func<string, T> create, Action<T> add)
        where T : notnull
    {
        unread.Clear();
        for (int i = 0; i < texts.Count; i++)
        {
            string key = i < types.Count ? types[i] : "";
            try
            {
                var made = create(key);
                SavedObject.Read(made is ISavedOtherwise part ? Renew(part, texts[i]) : texts[i], made);
                add(made);
            }
            catch (Exception e)
            {
                Log.Error($"\"{owner}\" has something that can't be loaded: {key}", e);
                unread.Add((key, texts[i]));
            }
        }
    }

    public (string[] Types, string[] Texts) Save(IEnumerable<(string Type, object Part)> parts)
    {
        var all = parts.Select(one => (one.Type, Text: SavedObject.Write(one.Part))).Concat(unread).ToList();
        return ([.. all.Select(one => one.Type)], [.. all.Select(one => one.Text)]);
    }

    static string Renew(ISavedOtherwise part, string text)
    {
        var saved = JsonNode.Parse(text)!.AsObject();
        part.Renew(saved);
        return saved.ToJsonString();
    }
}

/// <summary>Something that earlier versions have saved in another form.</summary>
public interface ISavedOtherwise
{
    /// <summary>Gives what was saved the form of today, if it has an earlier one.</summary>
    void Renew(JsonObject saved);
}
