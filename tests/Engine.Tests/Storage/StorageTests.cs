/*
 * Tests the storage code against real files: Preferences, the folder check in Folders and the Json
 * converter. Each test case gets its own temporary folder as Folders.Persistent, and Dispose
 * restores the previous one. Preferences keeps its state in static members, so tests call Finish
 * to have changes written and Reopen to have them read from disk again. Some tests damage, lock or
 * block the files in between.
 */
using System.Numerics;

namespace Engine.Tests.Storage;

/// <summary>
/// Folders.Persistent and Preferences are shared by the whole process, so these tests must not
/// overlap with others of the collection.
/// </summary>
[Collection(nameof(EngineThread))]
public sealed class StorageTests : IDisposable
{
    /// <summary>
    /// Field initializers run before the constructor's body, so this still reads the previous
    /// folder.
    /// </summary>
    readonly string before = Folders.Persistent;
    readonly string folder = Directory.CreateTempSubdirectory("engine-").FullName;

    public StorageTests() => Folders.Persistent = folder;

    public void Dispose()
    {
        // Finish comes first, while the temporary folder is still set and exists, so that no late
        // write goes to the restored folder.
        Preferences.Finish();
        Folders.Persistent = before;
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void Preferences_SurviveRestartsAndDamagedFiles()
    {
        Preferences.Set("Volume", 70);
        Preferences.Set("Name", "Ünal \"the\" 大");
        Preferences.Set("Scale", 1.5f);
        Reopen();
        Assert.Equal(70, Preferences.GetInt("Volume"));
        Assert.Equal("Ünal \"the\" 大", Preferences.GetText("Name"));
        Assert.Equal(1.5f, Preferences.GetFloat("Scale"));
        Assert.Equal(3, Preferences.GetInt("Missing", 3));

        string file = Path.Combine(folder, "preferences.json");
        // The text breaks off in the middle, so no value can be read. It must be kept in a copy
        // ending in ".damaged" when new values are stored.
        File.WriteAllText(file, "{ \"Volume\": ");
        Reopen();
        Assert.False(Preferences.Has("Volume"));
        Preferences.Set("Volume", 1);
        Assert.Equal("{ \"Volume\": ", File.ReadAllText(file + ".damaged"));

        Preferences.Finish();
        // A null reads as an empty text, and a number in quotes can still be read as a number.
        File.WriteAllText(file, """{ "Name": null, "Volume": "2" }""");
        Reopen();
        Assert.Equal(("", 2), (Preferences.GetText("Name"), Preferences.GetInt("Volume")));

        // Another program, such as a virus scanner, may lock the file temporarily.
        using (new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.None))
        {
            Reopen();
            Assert.False(Preferences.Has("Volume"));
        }
        // The locked file couldn't be read, yet its Volume of 2 must survive this change. Writing
        // therefore has to combine the change with what the file holds by then.
        Preferences.Set("Name", "Ann");
        Preferences.Finish();
        Assert.Equal(("Ann", 2), (Preferences.GetText("Name"), Preferences.GetInt("Volume")));
    }

    [Fact]
    public void PreferencesOfOtherGames_AreKept()
    {
        string file = Path.Combine(folder, "preferences.json");
        Preferences.Set("Volume", 70);
        Preferences.Set("Name", "Ann");
        Preferences.Finish();
        // Finish was called before, so this stands for another game that adds a key while this one
        // has nothing left to write.
        File.WriteAllText(file, """{ "Volume": "70", "Name": "Ann", "Account": "of another game" }""");

        // A folder in place of the temporary file makes writing fail. The values still apply to this game, and are written later.
        Directory.CreateDirectory(file + ".new");
        Preferences.Set("Volume", 30);
        Preferences.Remove("Name");
        Assert.Equal((30, false), (Preferences.GetInt("Volume"), Preferences.Has("Name")));
        Preferences.Finish();
        Directory.Delete(file + ".new");
        // A new change gives the writer another chance. The earlier changes, 30 and the removed
        // Name, must be written along with it.
        Preferences.Set("Scale", 2);
        Reopen();
        Assert.Equal((30, false, 2), (Preferences.GetInt("Volume"), Preferences.Has("Name"), Preferences.GetInt("Scale")));
        Assert.Equal("of another game", Preferences.GetText("Account"));

        // Changes don't have to wait while another game writes the file.
        using (new FileStream(file + ".lock", FileMode.Open, FileAccess.Write, FileShare.None))
        {
            Preferences.Set("Volume", 31);
            Preferences.Set("Volume", 32);
            Assert.Equal(32, Preferences.GetInt("Volume"));
            Assert.DoesNotContain("32", File.ReadAllText(file));
        }
        Reopen();
        Assert.Equal(32, Preferences.GetInt("Volume"));

        // Reading a value must not allocate. The second count is taken before Assert.Equal runs,
        // so the assertion's own allocations don't matter.
        long before = GC.GetAllocatedBytesForCurrentThread();
        Preferences.GetInt("Volume");
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());
    }

    /// <summary>
    /// Going up with ".." is fine as long as the path stays below the folder. Backslashes count as
    /// separators too, so the fifth path leaves the folder by one level. The empty path, which
    /// would be the folder itself, gives null like the others.
    /// </summary>
    [Theory]
    [InlineData("a/b.txt", true)]
    [InlineData("a/../b.txt", true)]
    [InlineData("", false)]
    [InlineData("../b.txt", false)]
    [InlineData("a\\..\\..\\b.txt", false)]
    [InlineData("/etc/passwd", false)]
    public void PathOutsideTheFolder_IsRejected(string relative, bool inside) =>
        Assert.Equal(inside, Folders.Inside(folder, relative) != null);

    [Fact]
    public void Object_CanBeSerializedAndReadBack()
    {
        var record = new Record { Name = "näht", Kind = DayOfWeek.Friday, At = new Vector3(1, 2.5f, -3), Parts = [1, 2] };
        string text = Json.Write(record);
        Assert.Equal("""{"Name":"näht","Kind":"Friday","At":[1, 2.5, -3],"Parts":[1,2]}""", text);
        // Record doesn't define equality, so the copy is compared through its text.
        Assert.Equal(text, Json.Write(Json.Read<Record>(text)));
    }

    void Reopen()
    {
        // Preferences are reloaded when their folder changes.
        Folders.Persistent = before;
        // Any access loads the preferences of the current folder. Without this one, the folder
        // would seem unchanged and the old values would stay in memory.
        Preferences.Has("");
        Folders.Persistent = folder;
    }

    /// <summary>
    /// Covers a text, an enum, a vector and a list as public fields. The expected JSON names them
    /// in this order.
    /// </summary>
    sealed class Record
    {
        public string Name = "";
        public DayOfWeek Kind;
        public Vector3 At;
        public List<int> Parts = [];
    }
}
