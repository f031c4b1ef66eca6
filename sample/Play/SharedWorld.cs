using Engine;
using Game;
using Servers;

namespace Play;

/// <summary>
/// The world on this machine. The first game that is started has it, others join, and one of them takes it over when the
/// first one ends.
/// </summary>
sealed class SharedWorld : IDisposable
{
    readonly CancellationTokenSource end = new();
    Task opening;
    Task waiting = Task.CompletedTask;
    LocalWorld? own;

    public SharedWorld() => opening = Task.Run(Begin);

    /// <summary>Known once it is open.</summary>
    public string LoginService { get; private set; } = "";

    /// <summary>It began to open when it was made. When that has failed, as the disk refuses what players do, it is tried again.</summary>
    public Task Open() => opening.IsFaulted ? opening = Task.Run(Begin) : opening;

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
            own = new LocalWorld(Path.Combine(Folders.Persistent, "world"), maps: PackedMaps.Read);
            LoginService = own.Login.Url;
            return true;
        }
        catch (FolderTakenException e)
        {
            LoginService = e.Address;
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
            string before = LoginService;
            try
            {
                TryOpen();
            }
            catch (IOException)
            {
                continue; // Another game is just opening or closing it.
            }
            if (LoginService != before)
                MainThread.Post(Tell);
        }
    }

    void Tell()
    {
        LoginServices.Public = LoginService;
        ServerManager.Instance.InitGameURL();

        // What his lines led to won't come back, whether he has noticed that they are lost or not.
        if (GNetReconnectManager.Instance.HasConnectLobbyServer)
            GameEvents.Game_Reconnect_Show_LoginWnd.Raise();
    }
}
