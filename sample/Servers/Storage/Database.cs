using System.Text.Json;
using Microsoft.Data.Sqlite;

namespace Servers;

/// <summary>
/// All records of a world, in one SQLite file. A record is JSON that people can read, with a kind and a key. About once a second, all
/// changes are saved in one transaction: after a crash, the whole world is as it was at one moment.
/// </summary>
public sealed class Database : IDisposable
{
    /// <summary>Milliseconds between two saves, unless <see cref="WhenSaved"/> requests one.</summary>
    const int Interval = 1000;

    /// <summary>The minimum number of milliseconds between two saves. The servers pause while changed records are copied.</summary>
    const int MinInterval = 50;

    readonly string file;
    readonly string backup;
    readonly Thread saver;
    readonly AutoResetEvent isRequested = new(false);
    readonly ManualResetEventSlim isClosing = new();

    /// <summary>Locked while it is in use.</summary>
    readonly SqliteConnection connection;

    /// <summary>Reads while the other connection writes, because players must not wait for the disk.</summary>
    readonly SqliteConnection reader;
    readonly Lock saving = new();

    /// <summary>The records that aren't saved yet. Each function returns the record's current JSON, or null to delete the record.</summary>
    readonly Dictionary<(string Kind, string Key), Func<string?>> changed = [];

    /// <summary>Actions that run when the current changes are saved. Protected by the lock on <see cref="changed"/>.</summary>
    readonly List<Action> waiting = [];

    public Database(string folder)
    {
        Directory.CreateDirectory(folder);
        file = Path.Combine(folder, "world.db");
        backup = Path.Combine(folder, "world.backup.db");
        string source = new SqliteConnectionStringBuilder { DataSource = file, Pooling = false }.ToString();
        (connection, reader) = (new SqliteConnection(source), new SqliteConnection(source));
        try
        {
            Open();
        }
        catch (SqliteException e) when (e.SqliteErrorCode is SQLitePCL.raw.SQLITE_CORRUPT or SQLitePCL.raw.SQLITE_NOTADB)
        {
            connection.Close();
            ReplaceDamagedFile(e.Message);
            Open();
        }
        reader.Open();
        saver = new Thread(SaveRegularly) { IsBackground = true, Name = "Database" };
        saver.Start();
    }

    /// <summary>Held by everybody who changes records, so that only one thing happens in the world at a time.</summary>
    internal Lock Gate { get; } = new();

    /// <summary>Whether the last save failed, for example because the disk is full. The changes stay in memory until saving works again.</summary>
    public bool IsFailing { get; private set; }

    /// <summary>Reads or changes records. All of these changes are saved together. Calls can be nested.</summary>
    public void Run(Action change)
    {
        lock (Gate)
            change();
    }

    /// <inheritdoc cref="Run(Action)"/>
    public T Run<T>(Func<T> change)
    {
        lock (Gate)
            return change();
    }

    /// <summary>Passes an action to <see cref="Run(Action)"/> when all changes until now are saved.</summary>
    public void WhenSaved(Action action)
    {
        lock (changed)
            waiting.Add(action);
        isRequested.Set();
    }

    /// <summary>Saves all changes now.</summary>
    /// <returns>False if saving fails. It is tried again every second.</returns>
    public bool Save()
    {
        if (Gate.IsHeldByCurrentThread)
            throw new InvalidOperationException("Changes can't be saved in the middle of a change.");
        lock (saving)
        {
            var (copies, actions) = CopyChanges();
            try
            {
                if (copies.Count > 0)
                    Write(copies);
                IsFailing = false;
            }
            catch (SqliteException e)
            {
                Console.Error.WriteLine($"The world can't be saved at the moment: {e.Message}");
                IsFailing = true;
                return false;
            }
            lock (changed)
            {
                // Records that have changed again meanwhile are saved the next time.
                foreach (var copy in copies.Where(copy => changed[(copy.Kind, copy.Key)] == copy.Copy))
                    changed.Remove((copy.Kind, copy.Key));
                waiting.RemoveRange(0, actions.Length);
            }
            foreach (var action in actions)
                Try(() => Run(action));
            return true;
        }
    }

    public void Dispose()
    {
        isClosing.Set();
        isRequested.Set();
        saver.Join();
        Save();
        reader.Dispose();
        connection.Dispose();
    }

    /// <param name="copy">Returns the record's JSON, or null to delete the record.</param>
    internal void Change(string kind, string key, Func<string?> copy)
    {
        lock (changed)
            changed[(kind, key)] = copy;
    }

    /// <summary>
    /// Gives a record another kind. A record with unsaved changes isn't copied before the next save, because a room may still edit it.
    /// </summary>
    internal void Move(string kind, string key, string newKind)
    {
        lock (changed)
        {
            if (!changed.TryGetValue((kind, key), out var copy))
            {
                string? json = Read(kind, key);
                copy = () => json;
            }
            changed[(newKind, key)] = copy;
            changed[(kind, key)] = static () => null;
        }
    }

    /// <returns>The record's current JSON, even if it isn't saved yet.</returns>
    internal string? Read(string kind, string key)
    {
        lock (changed)
        {
            if (changed.TryGetValue((kind, key), out var copy))
                return copy();
        }
        return (string?)Execute(reader, "SELECT json FROM records WHERE kind = $1 AND key = $2", kind, key);
    }

    /// <summary>The keys of all saved records of a kind.</summary>
    internal string[] KeysOf(string kind) =>
        JsonSerializer.Deserialize<string[]>((string)Execute(reader, "SELECT json_group_array(key) FROM records WHERE kind = $1", kind)!)!;

    void SaveRegularly()
    {
        do
        {
            isRequested.WaitOne(Interval);
            Save();
        }
        while (!isClosing.Wait(MinInterval));
    }

    (List<RecordCopy> Copies, Action[] Actions) CopyChanges()
    {
        lock (Gate)
        {
            lock (changed)
            {
                var copies = new List<RecordCopy>();
                foreach (var ((kind, key), copy) in changed)
                    Try(() => copies.Add(new RecordCopy(kind, key, copy(), copy)));
                return (copies, [.. waiting]);
            }
        }
    }

    void Write(List<RecordCopy> copies)
    {
        lock (connection)
        {
            using var transaction = connection.BeginTransaction();
            foreach (var copy in copies)
                Write(copy.Kind, copy.Key, copy.Json);
            transaction.Commit();
        }
    }

    void Write(string kind, string key, string? json) => Execute(
        json == null ? "DELETE FROM records WHERE kind = $1 AND key = $2" : "INSERT OR REPLACE INTO records VALUES ($1, $2, $3)", kind, key, json);

    void Open()
    {
        connection.Open();
        Execute("PRAGMA journal_mode = WAL"); // Other programs can look into the file while the servers save.
        if (Execute("PRAGMA quick_check(1)") is string problem and not "ok")
            throw new SqliteException(problem, SQLitePCL.raw.SQLITE_CORRUPT);
        if (Execute("SELECT name FROM sqlite_schema WHERE name = 'records'") != null)
            BackUp();
        else if (File.Exists(backup))
            throw new SqliteException("It is empty.", SQLitePCL.raw.SQLITE_CORRUPT);
        else
            Execute("CREATE TABLE records (kind TEXT, key TEXT, json TEXT NOT NULL, PRIMARY KEY (kind, key))");
    }

    /// <summary>Copies the world as it is now, in case the file is damaged later.</summary>
    void BackUp()
    {
        string unfinished = backup + ".new";
        try
        {
            File.Delete(unfinished);
            Execute("VACUUM INTO $1", unfinished);
            File.Move(unfinished, backup, overwrite: true);
        }
        catch (Exception e) when (e is SqliteException or IOException)
        {
            Console.Error.WriteLine($"The world can't be backed up: {e.Message}");
            File.Delete(unfinished);
        }
    }

    /// <summary>Continues with the backup, or with a new world if there is none. The damaged file stays, for repairs by hand.</summary>
    void ReplaceDamagedFile(string problem)
    {
        string damaged = file + ".damaged";
        File.Delete(damaged + "-wal");
        if (File.Exists(file + "-wal"))
            File.Move(file + "-wal", damaged + "-wal");
        if (File.Exists(backup))
        {
            Console.Error.WriteLine($"{file} is damaged. The world is restored as it was on {File.GetLastWriteTime(backup):f}. {problem}");
            File.Replace(backup, file, damaged);
        }
        else
        {
            Console.Error.WriteLine($"{file} is damaged and has no backup. A new world begins. {problem}");
            File.Move(file, damaged, overwrite: true);
        }
    }

    object? Execute(string sql, params string?[] values) => Execute(connection, sql, values);

    /// <returns>The first value of the first row, if there is any.</returns>
    static object? Execute(SqliteConnection connection, string sql, params string?[] values)
    {
        lock (connection)
        {
            using var command = connection.CreateCommand();
            command.CommandText = sql;
            foreach (var (index, value) in values.Index())
            {
                if (value != null)
                    command.Parameters.AddWithValue($"${index + 1}", value);
            }
            return command.ExecuteScalar();
        }
    }

    static void Try(Action action)
    {
        try
        {
            action();
        }
        catch (Exception e)
        {
            Console.Error.WriteLine($"Error while saving: {e}");
        }
    }

    /// <param name="Json">Null if the record is deleted.</param>
    /// <param name="Copy">The function that made this copy. <see cref="changed"/> gets another one when the record changes again.</param>
    sealed record RecordCopy(string Kind, string Key, string? Json, Func<string?> Copy);
}
