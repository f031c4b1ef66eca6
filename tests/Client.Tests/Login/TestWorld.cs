using Servers;

namespace Game.Tests;

/// <summary>The sample servers, in a temporary folder.</summary>
sealed class TestWorld : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("world-").FullName;

    public TestWorld()
    {
        using (var database = new Database(folder))
        {
            var accounts = new AccountStore(database);
            foreach (string name in new[] { "ann", "bob" })
                accounts.SignUp(name, "secret", hashRounds: 1);
        }
        Servers = Start();
    }

    public LocalWorld Servers { get; private set; }

    public RoleRecord RoleOfAnn => Servers.Realms[0].Players.RolesOf("ann")[0];

    public IEnumerable<MessageServer> MessageServers => Servers.Realms.SelectMany(realm => realm.Games.Append<MessageServer>(realm.Lobby));

    /// <summary>Replaces the record of a room that isn't running yet.</summary>
    public void WriteRoom(string room, string record) => Servers.Realms[0].Database.Change(Servers.Realms[0].Name + "/rooms", room, () => record);

    /// <inheritdoc cref="SavedWorld.Read"/>
    public string Read(string record) => SavedWorld.Read(folder, record);

    /// <inheritdoc cref="SavedWorld.SetDiskFull"/>
    public void SetDiskFull(bool isFull) => SavedWorld.SetDiskFull(folder, isFull);

    /// <summary>Restarts the servers from the saved world.</summary>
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
        var world = new LocalWorld(folder, new TestClock());
        LoginServices.Public = world.Login.Url;
        return world;
    }
}

/// <summary>Lets servers use the client's time. Otherwise, they would reject the client's movements as too fast.</summary>
sealed class TestClock : TimeProvider
{
    /// <summary>Two hours ahead of UTC.</summary>
    public override TimeZoneInfo LocalTimeZone { get; } = TimeZoneInfo.CreateCustomTimeZone("Willowmere", TimeSpan.FromHours(2), null, null);

    public override DateTimeOffset GetUtcNow() => Headless.Time.UtcNow;

    public override long GetTimestamp() => (long)(Headless.Time.Seconds * TimestampFrequency);
}
