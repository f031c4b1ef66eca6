using System.Net.Sockets;
using Microsoft.Data.Sqlite;

namespace Servers;

/// <summary>All servers that a client needs, on free ports of this machine. They save everything in one folder.</summary>
public sealed class LocalWorld : IDisposable
{
    static readonly string[] realmNames = ["Willowmere", "Emberfen"];

    /// <summary>The bytes that are kept free for the last save, so that nothing is lost when the disk is full.</summary>
    const int Reserve = 8 << 20;

    readonly FolderLock folderLock;
    readonly FileStream? reserve;
    readonly Database database;

    /// <param name="maps">Reads a file of the client's maps. Without it, the world has no NPCs and animals.</param>
    /// <param name="port">The login service's preferred port, to keep its address. If the port is taken, any free one is used.</param>
    /// <exception cref="FolderTakenException">Another program runs the servers of the folder.</exception>
    /// <exception cref="IOException">The folder can't be used, for example because the disk is full.</exception>
    public LocalWorld(string folder, TimeProvider? clock = null, Func<string, byte[]>? maps = null, int port = 0)
    {
        folderLock = new FolderLock(folder);
        reserve = ReserveSpace(Path.Combine(folder, "reserve"));
        try
        {
            database = new Database(folder);
        }
        catch (Exception e) when (e is SqliteException or IOException)
        {
            reserve?.Dispose();
            folderLock.Dispose();
            throw new IOException($"The world can't be opened: {e.Message}", e);
        }

        var (valley, yard) = (Read("valley"), Read("yard"));
        Realms = [.. realmNames.Select((name, index) => new Realm(database, name + "/", index + 1, name, clock, valley, yard))];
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

        // Lazy, because it takes long and isn't needed before the first player arrives.
        Lazy<Terrain>? Read(string map) => maps == null
            ? null
            : new(() => new Terrain(maps(map + ".bytes"), maps(map + ".json"), maps(map + "_workable.json")));
    }

    public LoginService Login { get; }

    public IReadOnlyList<Realm> Realms { get; }

    /// <summary>Disconnects all players and saves the world.</summary>
    public void Dispose()
    {
        reserve?.Dispose();
        Login.Dispose();
        foreach (var realm in Realms)
            realm.Dispose();
        database.Dispose();
        folderLock.Dispose();
    }

    static FileStream? ReserveSpace(string file)
    {
        try
        {
            return new FileStream(file, new FileStreamOptions
            {
                Mode = FileMode.Create, Access = FileAccess.Write, PreallocationSize = Reserve, Options = FileOptions.DeleteOnClose,
            });
        }
        catch (IOException e)
        {
            Console.Error.WriteLine($"The disk is almost full: {e.Message}");
            return null;
        }
    }
}
