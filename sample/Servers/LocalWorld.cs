namespace Servers;

/// <summary>All servers that a client needs, on free ports of this machine. What players do is kept in one folder.</summary>
public sealed class LocalWorld : IDisposable
{
    static readonly string[] names = ["Willowmere", "Emberfen"];

    public LocalWorld(string folder, TimeProvider? clock = null)
    {
        Realms = [.. names.Select((name, index) => new Realm(Path.Combine(folder, name), index + 1, name, clock))];
        Login = new LoginService(new AccountBook(Path.Combine(folder, "accounts")), Realms);
        foreach (var realm in Realms)
            realm.Start();
        Login.Start();
    }

    public LoginService Login { get; }

    public IReadOnlyList<Realm> Realms { get; }

    /// <summary>Drops everybody; where they stood is saved when it returns.</summary>
    public void Dispose()
    {
        Login.Dispose();
        foreach (var realm in Realms)
            realm.Dispose();
    }
}
