using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>A realm that starts from given records. It has no NPCs or animals.</summary>
sealed class TestRealm : IDisposable
{
    /// <summary>The record of a character in the first room.</summary>
    public static (string File, string Record) Ann { get; } =
        ("roles/7001", """{ "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "meadow" }""");

    /// <inheritdoc cref="Ann"/>
    public static (string File, string Record) Bob { get; } =
        ("roles/7002", """{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "meadow" }""");

    readonly string folder = Directory.CreateTempSubdirectory("realm-").FullName;
    readonly Database database;

    public TestRealm(params (string File, string Record)[] records) : this(yard: null, terrain: null, records) { }

    /// <param name="yard">The terrain of all homes.</param>
    /// <param name="terrain">The terrain of the first room.</param>
    public TestRealm(Terrain? yard, Terrain? terrain, params (string File, string Record)[] records)
    {
        Headless.Start();
        database = new Database(folder);
        SavedWorld.Write(database, records);
        Realm = new Realm(database, clock: new TestClock(), valley: Lazily(terrain), yard: Lazily(yard));
        Realm.Start();

        static Lazy<Terrain>? Lazily(Terrain? map) => map == null ? null : new Lazy<Terrain>(map);
    }

    /// <summary>The time in seconds since 1970, as in records.</summary>
    public static long Now => new DateTimeOffset(Headless.Time.UtcNow, TimeSpan.Zero).ToUnixTimeSeconds();

    public Realm Realm { get; }

    /// <summary>Saves the world and returns its records.</summary>
    public (string File, string Record)[] Records
    {
        get
        {
            database.Save();
            return SavedWorld.All(folder);
        }
    }

    /// <summary>Saves the world and returns one of its records as JSON; empty if there is none.</summary>
    public string Read(string record) => Records.FirstOrDefault(file => file.File == record).Record ?? "";

    /// <inheritdoc cref="SavedWorld.SetDiskFull"/>
    public void SetDiskFull(bool isFull) => SavedWorld.SetDiskFull(folder, isFull);

    /// <inheritdoc cref="SavedWorld.BlockSaving"/>
    public IDisposable BlockSaving() => SavedWorld.BlockSaving(folder);

    public RoleRecord Create(string name) => Realm.Players.Create("ann", new Role_Base_Info { Name = name })!;

    public void Dispose()
    {
        Realm.Dispose();
        database.Dispose();
        Directory.Delete(folder, recursive: true);
    }
}
