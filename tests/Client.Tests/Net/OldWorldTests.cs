using Servers;

namespace Game.Tests;

/// <summary>Worlds that were saved before there was a database are imported, even after a crash.</summary>
public sealed class OldWorldTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("old-").FullName;

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Fact]
    public void InterruptedSave_IsCompleted()
    {
        Write("roles/1.json", "old");
        Write("roles/1.json.new", "new");
        Write("rooms/home%201.json.new", "new");
        Write("roles/2.json", "old");
        Write("roles/2.json.new", "unfinished");
        Write("roles/3.json.deleted", "gone");

        // This list proves that the new versions of two files are complete. The new version of roles/2 isn't in it.
        Write("roles/1.json.together", "../1.json\n../../rooms/home%201.json\n");
        Assert.Equal(
            [("roles (deleted)/3", "gone"), ("roles/1", "new"), ("roles/2", "old"), ("rooms/home%201", "new")], Import());
        Assert.Equal("old", File.ReadAllText(Path.Combine(folder, "roles/1.json")));
    }

    /// <summary>The first letter is in the mailbox already, the second one isn't, and the recipient of the third one was deleted.</summary>
    [Fact]
    public void LettersOnTheirWay_ArriveOnce()
    {
        Write("roles/1.json", """
            {
                "post": [
                    { "to": 2, "writing": { "key": "a", "role": 1, "title": "first" } },
                    { "to": 2, "writing": { "key": "b", "role": 1, "title": "second" } },
                    { "to": 3, "writing": { "key": "c", "role": 1, "title": "third" } }
                ]
            }
            """);
        Write("roles/2.json", """{ "letters": { "letters": [5] } }""");
        Write("letters/2.json", """
            {
                "letters": [
                    { "id": 5, "things": "taken" },
                    { "id": 6, "things": "taken" },
                    { "id": 7, "writing": { "key": "a", "title": "first" } }
                ]
            }
            """);
        var records = Import().ToDictionary();
        Assert.DoesNotContain("post", records["roles/1"]);
        Assert.Contains("third", records["letters/1"]);
        Assert.Equal(1, Count("first"));
        Assert.Equal(1, Count("second"));

        // According to the character's record, they have received the attachments of letter 5, but not those of letter 6.
        Assert.Equal(1, Count("handedOver"));

        int Count(string text) => records["letters/2"].Split(text).Length - 1;
    }

    (string, string)[] Import()
    {
        new Database(folder).Dispose();
        return [.. SavedWorld.All(folder).Order()];
    }

    void Write(string file, string text)
    {
        file = Path.Combine(folder, file);
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, text);
    }
}
