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
        Play("first session");
        Play("second session");
        File.WriteAllText(Path.Combine(folder, "world.backup.db.new"), "The servers crashed while they were copying.");
        using (var world = File.OpenWrite(file))
            world.SetLength(world.Length / divisor);
        Assert.Equal("first session", Play("third session"));
        Assert.Equal("third session", Play(""));
        Assert.True(File.Exists(file + ".damaged"));
    }

    /// <returns>The record as it was at the start.</returns>
    string? Play(string changes)
    {
        using var database = new Database(folder);
        string? before = database.Read("rooms", "meadow");
        database.Change("rooms", "meadow", () => changes);
        return before;
    }
}
