using System.Text.Json;
using System.Text.Json.Nodes;

namespace Servers;

/// <summary>
/// Reads a world that was saved before there was a database: a folder for each kind, with a JSON file for each record. The files stay
/// unchanged.
/// </summary>
sealed class OldWorld
{
    public OldWorld(string folder)
    {
        // After a crash, a list (*.together) can name files that were being replaced together. Their new versions (*.new) are complete.
        var interrupted = Directory.GetFiles(folder, "*.together", SearchOption.AllDirectories)
            .SelectMany(static list => File.ReadAllLines(list).Where(static name => !name.Contains('\0'))
                .Select(name => Path.GetFullPath(Path.Combine(list, name)))).ToHashSet();
        foreach (string file in Directory.GetFiles(folder, "*.json*", SearchOption.AllDirectories).Select(Path.GetFullPath).Union(interrupted))
        {
            string state = Path.GetExtension(file);
            string newest = interrupted.Contains(file) && File.Exists(file + ".new") ? file + ".new" : file;
            if (state is not (".json" or ".damaged" or ".deleted") || !File.Exists(newest))
                continue;
            string kind = Path.GetRelativePath(folder, Path.GetDirectoryName(file)!).Replace('\\', '/');
            string key = Uri.UnescapeDataString(Path.GetFileName(file).Split('.')[0]);
            Records[(state == ".json" ? kind : $"{kind} ({state[1..]})", key)] = File.ReadAllText(newest);
        }
        foreach (var name in Records.Keys.ToArray())
        {
            if (name.Kind.EndsWith("roles") || name.Kind.EndsWith("rooms"))
                DeliverLetters(name);
            if (name.Kind.EndsWith("letters"))
                EmptyLetters(name);
        }
    }

    public Dictionary<(string Kind, string Key), string> Records { get; } = [];

    /// <summary>
    /// Letters used to wait in the records of their senders. Those that aren't in a mailbox yet are delivered, or returned if the recipient
    /// was deleted.
    /// </summary>
    void DeliverLetters((string Kind, string Key) name)
    {
        if (Read(name) is not { } sender || sender["post"] is not JsonArray post)
            return;
        sender.Remove("post");
        Write(name, sender);
        foreach (var letter in post.OfType<JsonObject>())
        {
            if (letter["writing"] is not JsonObject writing
                || Records.Any(entry => entry.Key.Kind.EndsWith("letters") && entry.Value.Contains($"\"{writing["key"]}\"")))
                continue;
            var (kind, reader) = new[] { $"{letter["to"]}", $"{writing["role"]}" }
                .SelectMany(role => Records.Keys.Where(key => key.Kind.EndsWith("roles") && key.Key == role)).FirstOrDefault();
            if (reader == null)
                continue;
            var mailbox = (kind[..^"roles".Length] + "letters", reader);
            var mailboxRecord = Read(mailbox) ?? new JsonObject();
            if (mailboxRecord["letters"] is not JsonArray letters)
                mailboxRecord["letters"] = letters = [];
            letters.Add(new JsonObject
            {
                ["id"] = Random.Shared.NextInt64(1, 1L << 53),
                ["writing"] = writing.DeepClone(),
                ["time"] = DateTimeOffset.UtcNow.ToUnixTimeSeconds(),
            });
            Write(mailbox, mailboxRecord);
        }
    }

    /// <summary>
    /// Marks letters whose attachments the character has received, and removes those whose attachments were returned. The character's
    /// record used to list both.
    /// </summary>
    void EmptyLetters((string Kind, string Key) name)
    {
        if (Read(name) is not { } mailboxRecord || mailboxRecord["letters"] is not JsonArray letters)
            return;
        var role = Read((name.Kind[..^"letters".Length] + "roles", name.Key));
        string[] emptied = [.. ((role?["letters"] as JsonObject)?["letters"] as JsonArray ?? []).Select(static id => $"{id}")];
        foreach (var letter in letters.OfType<JsonObject>().ToArray())
        {
            bool isEmpty = emptied.Contains($"{letter["id"]}");
            bool isRefused = $"{letter["things"]}" == "refused";
            if (isRefused && isEmpty)
                letters.Remove(letter);
            else if (isRefused || isEmpty)
                letter["things"] = isRefused ? "inside" : "handedOver";
        }
        Write(name, mailboxRecord);
    }

    /// <returns>Null if there is no such record, or if it is damaged.</returns>
    JsonObject? Read((string Kind, string Key) name)
    {
        try
        {
            return Records.TryGetValue(name, out string? json) ? JsonNode.Parse(json) as JsonObject : null;
        }
        catch (JsonException)
        {
            return null;
        }
    }

    void Write((string Kind, string Key) name, JsonObject record) => Records[name] = record.ToJsonString(Json.Readable);
}
