using Engine;
using Game;
using Servers;

namespace Play;

/// <summary>
/// The world on this computer. The first game runs its servers, and games that start later join. When the first one closes, another
/// takes over.
/// </summary>
sealed class SharedWorld : IDisposable
{
    /// <summary>Friends with another user account need the address, so it should be the same after each start.</summary>
    const int Port = 28080;

    /// <summary>All games on this computer have the same world, but each has its own <see cref="GameFolder"/>.</summary>
    readonly string folder = Path.Combine(Folders.Persistent, "world");

    readonly CancellationTokenSource end = new();
    Task opening;
    Task takingOver = Task.CompletedTask;
    LocalWorld? ownWorld;

    /// <summary>The start time of the servers that this game has joined. It changes when another game takes over.</summary>
    DateTime joinedServersStart;

    public SharedWorld() => opening = Task.Run(OpenOrJoin);

    /// <summary>Empty until the world is open.</summary>
    public string LoginService { get; private set; } = "";

    /// <summary>
    /// Waits for the world, which has been opening since the constructor. Tries again if that failed, for example on a full disk.
    /// </summary>
    public Task Open() => opening.IsFaulted ? opening = Task.Run(OpenOrJoin) : opening;

    /// <summary>Names the players whose connection ends with this game.</summary>
    public string Guests() => string.Join(", ", (ownWorld?.Realms ?? []).SelectMany(static realm => realm.Database.Run(() =>
        realm.Lobby.Online.Where(static role => role.Card.RoleId != ServerManager.Instance.mGameServerRoleInfo?.role_id)
            .Select(static role => role.Card.Name).ToArray())));

    public void Dispose()
    {
        end.Cancel();
        Task.WaitAny(opening);
        takingOver.Wait();
        ownWorld?.Dispose();
    }

    void OpenOrJoin()
    {
        if (!TryOpen())
            takingOver = TakeOver();
    }

    bool TryOpen()
    {
        try
        {
            ownWorld = new LocalWorld(folder, maps: PackedMaps.Read, port: Port);
            LoginService = ownWorld.Login.Url;
            return true;
        }
        catch (FolderTakenException e)
        {
            (LoginService, joinedServersStart) = (e.Address, e.Since);
            return false;
        }
    }

    async Task TakeOver()
    {
        while (ownWorld == null)
        {
            await Task.Delay(TimeSpan.FromSeconds(1), end.Token).ContinueWith(static _ => { }, TaskScheduler.Default);
            if (end.IsCancellationRequested)
                return;
            var before = joinedServersStart;
            try
            {
                TryOpen();
            }
            catch (IOException)
            {
                continue; // Another game is opening or closing the world right now.
            }
            if (ownWorld != null || joinedServersStart != before)
                MainThread.Post(LogInAgain);
        }
    }

    void LogInAgain()
    {
        LoginServices.Public = LoginService;
        Console.WriteLine($"The login service is {LoginService}");
        ServerManager.Instance.InitGameURL();

        // The old connections can't be restored, even if the client hasn't noticed yet that they are lost.
        if (GNetReconnectManager.Instance.HasConnectLobbyServer)
            GameApp.Instance.DispatchEvent("WorldMoved");
    }
}
