using Servers;

namespace Game.Tests;

/// <summary>The sample servers with a folder that goes away with them.</summary>
sealed class TestWorld : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("world-").FullName;

    public TestWorld()
    {
        using (var database = new Database(folder))
        {
            var accounts = new AccountStore(database);
            foreach (string name in new[] { "ann", "bob" })
                accounts.SignUp(name, "secret");
        }
        Servers = Start();
    }

    public LocalWorld Servers { get; private set; }

    public RoleRecord RoleOfAnn => Servers.Realms[0].Players.RolesOf("ann")[0];

    public IEnumerable<MessageServer> MessageServers => Servers.Realms.SelectMany(realm => realm.Games.Append<MessageServer>(realm.Lobby));

    /// <summary>What a room has been like until now, as its record says it.</summary>
    public void WriteRoom(string room, string record) => Servers.Realms[0].Database.Change(Servers.Realms[0].Name + "/rooms", room, () => record);

    /// <summary>What stands on the disk.</summary>
    public string Read(string record) => Kept.Read(folder, record);

    /// <summary>The disk is full, or has room again.</summary>
    public void RejectWrites(bool refuses) => Kept.Refuse(folder, refuses);

    /// <summary>As if the machine had been off: only what stands in files is left.</summary>
    public void Restart()
    {
        Servers.Dispose();
        Servers = Start();
        ServerManager.Instance.InitGameURL();
    }

    public void DropAll()
    {
        foreach (var peer in MessageServers.SelectMany(server => server.Peers))
            peer.Drop();
    }

    public void Dispose()
    {
        ChatManager.GetInstance().Logout();
        Servers.Dispose();
        Directory.Delete(folder, recursive: true);
    }

    LocalWorld Start()
    {
        var made = new LocalWorld(folder, new ClientsTime());
        LoginServices.Public = made.Login.Url;
        return made;
    }
}

/// <summary>For servers, which let nobody walk faster than he can.</summary>
sealed class ClientsTime : TimeProvider
{
    public override DateTimeOffset GetUtcNow() => Headless.Time.UtcNow;

    public override long GetTimestamp() => (long)(Headless.Time.Seconds * TimestampFrequency);
}
