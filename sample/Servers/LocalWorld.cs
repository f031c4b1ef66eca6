using System.Net.Sockets;
using Microsoft.Data.Sqlite;

namespace Servers;

/// <summary>All servers that a client needs, on free ports of this machine. What players do is kept in one folder, in one <see cref="Database"/>.</summary>
public sealed class LocalWorld : IDisposable
{
    static readonly string[] names = ["Willowmere", "Emberfen"];

    /// <summary>So many bytes of the disk only the end may use: what players did while it was full is still written down then.</summary>
    const int Reserve = 8 << 20;

    readonly FolderLock folderLock;
    readonly FileStream? reserve;
    readonly Database database;

    /// <param name="maps">Reads a file of the maps that the client is delivered with; without it nobody lives there.</param>
    /// <param name="port">The login service uses it if it is free, so that its address stays the same.</param>
    /// <exception cref="FolderTakenException">Another world runs there; its login service is named.</exception>
    /// <exception cref="IOException">The disk refuses.</exception>
    public LocalWorld(string folder, TimeProvider? clock = null, Func<string, byte[]>? maps = null, int port = 0)
    {
        folderLock = new FolderLock(folder);
        reserve = ReserveSpace(Path.Combine(folder, "reserve"));
        try
        {
            database = new Database(folder);
        }
        catch (SqliteException e)
        {
            reserve?.Dispose();
            folderLock.Dispose();
            throw new IOException($"The world can't be opened: {e.Message}", e);
        }

        var (valley, yard) = (Read("valley"), Read("yard"));
        Realms = [.. names.Select((name, index) => new Realm(database, name + "/", index + 1, name, clock, valley, yard))];
        Login = new LoginService(new AccountStore(database), Realms);
        foreach (var realm in Realms)
            realm.OtherRealms = [.. Realms.Where(other => other != realm)];
        foreach (var realm in Realms)
            realm.Start();
        try
        {
            Login.Start(port);
        }
        catch (SocketException)
        {
            Login.Start();
        }
        folderLock.Publish(Login.Url);

        // The first player's coming is soon enough.
        Lazy<Terrain>? Read(string map) => maps == null
            ? null
            : new(() => new Terrain(maps(map + ".bytes"), maps(map + ".json"), maps(map + "_workable.json")));
    }

    public LoginService Login { get; }

    public IReadOnlyList<Realm> Realms { get; }

    /// <summary>Drops everybody; where they stood is saved when it returns.</summary>
    public void Dispose()
    {
        reserve?.Dispose();
        Login.Dispose();
        foreach (var realm in Realms)
            realm.Dispose();
        database.Dispose();
        folderLock.Dispose();
    }

    /// <summary>As much of it as there is: the disk may still be full from the last time.</summary>
    static FileStream? ReserveSpace(string file, int size = Reserve)
    {
        try
        {
            var made = new FileStream(file, new FileStreamOptions
            {
                Mode = FileMode.Create, Access = FileAccess.Write, PreallocationSize = size, Options = FileOptions.DeleteOnClose,
            });
            made.SetLength(size); // Some systems take back what lies behind a file's end.
            return made;
        }
        catch (IOException) when (size > Reserve / 16)
        {
            return ReserveSpace(file, size / 2);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Console.Error.WriteLine($"If the disk is full in the end, what was done last is lost: {e.Message}");
            return null;
        }
    }
}
