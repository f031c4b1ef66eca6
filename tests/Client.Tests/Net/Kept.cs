using Microsoft.Data.Sqlite;

namespace Game.Tests;

/// <summary>
/// Looks into the database of a world as other programs do: what it finds there would be left after a crash. Records are called as "rooms/home%207001".
/// </summary>
static class Kept
{
    /// <returns>The record's JSON; empty when there is none.</returns>
    public static string Read(string folder, string record) =>
        All(folder).Where(one => one.Name == record).Select(static one => one.Json).FirstOrDefault("");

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

    /// <summary>Makes a world with these records.</summary>
    public static void Write(string folder, (string Name, string Json)[] records)
    {
        using var database = new Servers.Database(folder);
        foreach (var (name, json) in records)
        {
            int end = name.LastIndexOf('/');
            database.Change(name[..end], Uri.UnescapeDataString(name[(end + 1)..]), () => json);
        }
    }

    /// <summary>What a crash would leave now becomes another world.</summary>
    public static void Copy(string folder, string to)
    {
        Directory.CreateDirectory(to);
        using var connection = Open(folder);
        using var copy = Open(to);
        connection.BackupDatabase(copy);
    }

    /// <summary>From now on the disk is full, or has room again.</summary>
    public static void Refuse(string folder, bool refuses)
    {
        using var connection = Open(folder);
        using var command = connection.CreateCommand();
        command.CommandText = refuses
            ? "CREATE TRIGGER full BEFORE INSERT ON records BEGIN SELECT RAISE(ABORT, 'The disk is full'); END"
            : "DROP TRIGGER IF EXISTS full";
        command.ExecuteNonQuery();
    }

    static SqliteConnection Open(string folder)
    {
        var connection = new SqliteConnection($"Data Source={Path.Combine(folder, "world.db")};Pooling=False");
        connection.Open();
        return connection;
    }
}
