using System.Diagnostics;
using System.Text.Json;
using Microsoft.Data.Sqlite;

namespace Servers;

/// <summary>
/// All records of a world, in one SQLite file. A record is JSON that people can read, with a kind and a key. About once a second, all
/// changes are written in one transaction: after a crash, the whole world is as it was at one moment.
/// </summary>
public sealed class Database : IDisposable
{
    /// <summary>Milliseconds between two transactions, unless somebody waits for the next one.</summary>
    const int Interval = 1000;

    /// <summary>The servers pause while changed records are copied. Then they run this many times as long, if that isn't too long.</summary>
    const int Rest = 20;
    static readonly TimeSpan longestRest = TimeSpan.FromSeconds(3);

    readonly string file;
    readonly string address;
    readonly Thread saver;
    readonly AutoResetEvent isWanted = new(false);
    readonly ManualResetEventSlim end = new();
    TimeSpan lastPause;

    /// <summary>Shared by all who change records, exclusive while these are copied.</summary>
    readonly ReaderWriterLockSlim changing = new(LockRecursionPolicy.SupportsRecursion);
    readonly Lock saving = new();

    /// <summary>Held only while the disk works; else, SQLite would let the second one wait much longer.</summary>
    readonly Lock writing = new();

    /// <summary>What isn't saved yet, and how to copy it. A copy of null deletes the record.</summary>
    readonly Dictionary<(string Kind, string Key), Func<string?>> changed = [];

    /// <summary>What to do when the current changes are saved. Locked with <see cref="changed"/>.</summary>
    readonly List<Action> waiting = [];

    public Database(string folder)
    {
        Directory.CreateDirectory(folder);
        file = Path.Combine(folder, "world.db");
        address = new SqliteConnectionStringBuilder { DataSource = file }.ToString();
        try
        {
            Prepare(folder);
        }
        catch (SqliteException e) when (e.SqliteErrorCode is SQLitePCL.raw.SQLITE_CORRUPT or SQLitePCL.raw.SQLITE_NOTADB)
        {
            Console.Error.WriteLine($"{file} is damaged, and set aside: {e.Message}");
            SetAside();
            Prepare(folder);
        }
        saver = new Thread(SaveAgainAndAgain) { IsBackground = true, Name = "Database" };
        saver.Start();
    }

    /// <summary>The disk is full, say. Changes stay in memory until it takes them.</summary>
    public bool IsRefusing { get; private set; }

    /// <summary>Changes records. They are never copied in the middle of it, so all of these changes are saved, or none. May be nested.</summary>
    public void Run(Action change)
    {
        changing.EnterReadLock();
        try
        {
            change();
        }
        finally
        {
            changing.ExitReadLock();
        }
    }

    /// <summary>Does something, as <see cref="Run"/> does, as soon as all changes until now are on the disk.</summary>
    public void WhenSaved(Action then)
    {
        lock (changed)
            waiting.Add(then);
        isWanted.Set();
    }

    /// <summary>Saves all changes now, and waits for the disk.</summary>
    /// <returns>False when the disk refuses them. They are tried again every second.</returns>
    public bool Save()
    {
        if (changing.IsReadLockHeld)
            throw new InvalidOperationException("Changes can't be saved in the middle of a change.");
        lock (saving)
        {
            var (copies, then) = Copy();
            try
            {
                if (copies.Count > 0)
                    Write(copies);
                IsRefusing = false;
            }
            catch (SqliteException e)
            {
                Console.Error.WriteLine($"What has changed can't be saved yet: {e.Message}");
                IsRefusing = true;
                return false;
            }
            lock (changed)
            {
                // What has changed again meanwhile is saved the next time.
                foreach (var one in copies.Where(one => ReferenceEquals(changed[(one.Kind, one.Key)], one.Maker)))
                    changed.Remove((one.Kind, one.Key));
                waiting.RemoveRange(0, then.Length);
            }
            foreach (var one in then)
                Try(() => Run(one));
            return true;
        }
    }

    public void Dispose()
    {
        end.Set();
        isWanted.Set();
        saver.Join();
        Save();
        Close();

        // So it opens on a full disk, too. While another program looks into it, that can't be done.
        using var connection = Open();
        connection.DefaultTimeout = 1;
        Try(() => Execute(connection, "PRAGMA journal_mode = DELETE"));
        SqliteConnection.ClearPool(connection);
    }

    /// <param name="copy">Makes the record's JSON; null deletes the record.</param>
    internal void Change(string kind, string key, Func<string?> copy)
    {
        lock (changed)
            changed[(kind, key)] = copy;
    }

    /// <exception cref="IOException">The disk refuses it.</exception>
    internal void Add(string kind, string key, string json)
    {
        try
        {
            Write([new Copied(kind, key, json)]);
        }
        catch (SqliteException e)
        {
            throw new IOException(e.Message, e);
        }
    }

    /// <returns>The record's JSON as it is now, also when that isn't saved yet.</returns>
    internal string? Read(string kind, string key)
    {
        lock (changed)
        {
            if (changed.TryGetValue((kind, key), out var copy))
                return copy();
        }
        using var connection = Open();
        return (string?)Execute(connection, "SELECT json FROM records WHERE kind = $kind AND key = $key", kind, key);
    }

    /// <summary>The keys of all records of a kind that are on the disk.</summary>
    internal string[] KeysOf(string kind)
    {
        using var connection = Open();
        return JsonSerializer.Deserialize<string[]>(
            (string)Execute(connection, "SELECT json_group_array(key) FROM records WHERE kind = $kind", kind)!)!;
    }

    void SaveAgainAndAgain()
    {
        do
        {
            isWanted.WaitOne(Interval);
            Save();
        }
        while (!end.Wait(lastPause * Rest < longestRest ? lastPause * Rest : longestRest));
    }

    (List<Copied> Copies, Action[] Then) Copy()
    {
        changing.EnterWriteLock();
        long began = Stopwatch.GetTimestamp();
        try
        {
            lock (changed)
            {
                var copies = new List<Copied>();
                foreach (var ((kind, key), copy) in changed)
                    Try(() => copies.Add(new Copied(kind, key, copy(), copy)));
                return (copies, [.. waiting]);
            }
        }
        finally
        {
            lastPause = Stopwatch.GetElapsedTime(began);
            changing.ExitWriteLock();
        }
    }

    void Write(List<Copied> copies)
    {
        using var _ = writing.EnterScope();
        using var connection = Open();
        using var transaction = connection.BeginTransaction();
        foreach (var one in copies)
            Write(connection, one.Kind, one.Key, one.Json);
        transaction.Commit();
    }

    /// <summary>Makes the table if there is none, with the records of a world that has no database yet.</summary>
    void Prepare(string folder)
    {
        using var connection = Open();
        try
        {
            Execute(connection, "PRAGMA journal_mode = WAL"); // Who reads doesn't wait for who writes.
        }
        catch (SqliteException e) when (e.SqliteErrorCode is SQLitePCL.raw.SQLITE_FULL or SQLitePCL.raw.SQLITE_IOERR)
        {
            Console.Error.WriteLine($"There is no room on the disk: {e.Message}"); // What is there can still be read.
        }
        if (Execute(connection, "PRAGMA quick_check(1)") is not "ok")
            throw new SqliteException("it fails the check", SQLitePCL.raw.SQLITE_CORRUPT);
        if (Execute(connection, "SELECT name FROM sqlite_schema WHERE name = 'records'") != null)
            return;
        using var transaction = connection.BeginTransaction();
        Execute(connection, "CREATE TABLE records (kind TEXT, key TEXT, json TEXT NOT NULL, PRIMARY KEY (kind, key))");
        foreach (var ((kind, key), json) in new OldWorld(folder).Records)
            Write(connection, kind, key, json);
        transaction.Commit();
    }

    void SetAside()
    {
        Close();
        foreach (string part in new[] { "", "-wal" }.Where(part => File.Exists(file + part)))
            File.Move(file + part, file + ".damaged" + part, overwrite: true);
    }

    static void Write(SqliteConnection connection, string kind, string key, string? json) => Execute(
        connection,
        json == null ? "DELETE FROM records WHERE kind = $kind AND key = $key" : "INSERT OR REPLACE INTO records VALUES ($kind, $key, $json)",
        kind, key, json);

    /// <returns>The first value of the first row, if there is any.</returns>
    static object? Execute(SqliteConnection connection, string sql, string? kind = null, string? key = null, string? json = null)
    {
        using var command = connection.CreateCommand();
        command.CommandText = sql;
        foreach (var (name, value) in new[] { ("$kind", kind), ("$key", key), ("$json", json) })
        {
            if (value != null)
                command.Parameters.AddWithValue(name, value);
        }
        return command.ExecuteScalar();
    }

    /// <summary>Takes no time: closed connections are used again.</summary>
    SqliteConnection Open()
    {
        var connection = new SqliteConnection(address);
        connection.Open();
        return connection;
    }

    void Close()
    {
        using var connection = new SqliteConnection(address);
        SqliteConnection.ClearPool(connection);
    }

    static void Try(Action work)
    {
        try
        {
            work();
        }
        catch (Exception e)
        {
            Console.Error.WriteLine($"Something can't be saved as it should: {e}");
        }
    }

    /// <param name="Json">Null: the record is deleted.</param>
    /// <param name="Maker">Another one replaces it when the record changes again.</param>
    sealed record Copied(string Kind, string Key, string? Json, Func<string?>? Maker = null);
}
