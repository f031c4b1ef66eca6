using Servers;

namespace Game.Tests;

public sealed class DatabaseTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("database-").FullName;

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Theory]
    [InlineData(2)] // half of the file is left
    [InlineData(int.MaxValue)] // the file is empty
    public void DamagedWorld_IsRestoredFromItsLastStart(int divisor)
    {
        string file = Path.Combine(folder, "world.db");
        ExchangeRecord("first session");
        ExchangeRecord("second session");
        File.WriteAllText(Path.Combine(folder, "world.backup.db.new"), "The servers crashed while they were copying.");
        using (var world = File.OpenWrite(file))
            world.SetLength(world.Length / divisor);

        // The backup was made when the second session started.
        Assert.Equal("first session", ExchangeRecord("third session"));
        Assert.Equal("third session", ExchangeRecord(""));
        Assert.True(File.Exists(file + ".damaged"));
    }

    /// <summary>Opens the database and replaces the record.</summary>
    /// <returns>The previous record.</returns>
    string? ExchangeRecord(string replacement)
    {
        using var database = new Database(folder);
        string? before = database.Read("rooms", "meadow");
        database.Change("rooms", "meadow", () => replacement);
        return before;
    }
}
