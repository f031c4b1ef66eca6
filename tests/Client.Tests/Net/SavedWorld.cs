using Microsoft.Data.Sqlite;
using Servers;

namespace Game.Tests;

/// <summary>
/// Reads what is saved in a world's database, which is what a crash would leave. Records have names such as "rooms/home%207001".
/// </summary>
static class SavedWorld
{
    /// <returns>The record's JSON; empty if there is none.</returns>
    public static string Read(string folder, string record) =>
        All(folder).Where(file => file.Name == record).Select(static file => file.Json).FirstOrDefault("");

    public static (string Name, string Json)[] All(string folder)
    {
        using var connection = Open(folder);
        using var command = connection.CreateCommand();
        command.CommandText = "SELECT kind, key, json FROM records";
        using var rows = command.ExecuteReader();
        var all = new List<(string, string)>();
        while (rows.Read())
            all.Add(($"{rows.GetString(0)}/{Uri.EscapeDataString(rows.GetString(1))}", rows.GetString(2)));
        return [.. all];
    }

    /// <summary>Adds records to a world before its servers start.</summary>
    public static void Write(string folder, params (string Name, string Json)[] records)
    {
        using var database = new Database(folder);
        Write(database, records);
    }

    /// <inheritdoc cref="Write(string, ValueTuple{string, string}[])"/>
    public static void Write(Database database, params (string Name, string Json)[] records)
    {
        foreach (var (name, json) in records)
        {
            int end = name.LastIndexOf('/');
            database.Change(name[..end], Uri.UnescapeDataString(name[(end + 1)..]), () => json);
        }
        database.Save();
    }

    /// <summary>Copies what a crash would leave now.</summary>
    public static void Copy(string folder, string to)
    {
        Directory.CreateDirectory(to);
        using var connection = Open(folder);
        using var copy = Open(to);
        connection.BackupDatabase(copy);
    }

    /// <summary>Simulates a full disk: saving fails until this is called with false.</summary>
    public static void SetDiskFull(string folder, bool isFull)
    {
        using var connection = Open(folder);
        using var command = connection.CreateCommand();
        command.CommandText = isFull
            ? "CREATE TRIGGER full BEFORE INSERT ON records BEGIN SELECT RAISE(ABORT, 'The disk is full'); END"
            : "DROP TRIGGER IF EXISTS full";
        command.ExecuteNonQuery();
    }

    /// <summary>Simulates a slow disk: saving waits until the result is disposed.</summary>
    public static IDisposable BlockSaving(string folder)
    {
        var connection = Open(folder);
        connection.BeginTransaction();
        return connection;
    }

    static SqliteConnection Open(string folder)
    {
        var connection = new SqliteConnection($"Data Source={Path.Combine(folder, "world.db")};Pooling=False");
        connection.Open();
        return connection;
    }
}
