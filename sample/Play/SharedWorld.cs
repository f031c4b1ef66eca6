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

    readonly CancellationTokenSource end = new();
    Task opening;
    Task waiting = Task.CompletedTask;
    LocalWorld? own;

    /// <summary>When the servers started that this game has joined.</summary>
    DateTime joined;

    public SharedWorld() => opening = Task.Run(Begin);

    /// <summary>Empty until the world is open.</summary>
    public string LoginService { get; private set; } = "";

    /// <summary>Whether another game runs the servers.</summary>
    public bool IsJoined => own == null;

    /// <summary>Waits for the world, which has been opening since the constructor. Tries again if that failed, for example on a full disk.</summary>
    public Task Open() => opening.IsFaulted ? opening = Task.Run(Begin) : opening;

    /// <summary>Names the players whose connection ends with this game.</summary>
    public string Guests() => string.Join(", ", from realm in own?.Realms ?? []
        from role in realm.Lobby.Online
        where role.Card.RoleId != ServerManager.Instance.mGameServerRoleInfo?.role_id
        select role.Card.Name);

    public void Dispose()
    {
        end.Cancel();
        Task.WaitAny(opening);
        waiting.Wait();
        own?.Dispose();
    }

    void Begin()
    {
        if (!TryOpen())
            waiting = TakeOver();
    }

    bool TryOpen()
    {
        try
        {
            own = new LocalWorld(Path.Combine(Folders.Persistent, "world"), maps: PackedMaps.Read, port: Port);
            LoginService = own.Login.Url;
            return true;
        }
        catch (FolderTakenException e)
        {
            (LoginService, joined) = (e.Address, e.Since);
            return false;
        }
    }

    async Task TakeOver()
    {
        while (own == null)
        {
            await Task.Delay(TimeSpan.FromSeconds(1), end.Token).ContinueWith(static _ => { }, TaskScheduler.Default);
            if (end.IsCancellationRequested)
                return;
            var before = joined;
            try
            {
                TryOpen();
            }
            catch (IOException)
            {
                continue; // Another game is opening or closing the world right now.
            }
            if (own != null || joined != before)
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
