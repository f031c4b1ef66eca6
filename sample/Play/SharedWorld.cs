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
    readonly Task waiting = Task.CompletedTask;
    LocalWorld? own;

    public SharedWorld()
    {
        if (!TryOpen())
            waiting = TakeOver();
    }

    /// <summary>Empty while another game is just opening or closing the world.</summary>
    public string LoginService { get; private set; } = "";

    public void Dispose()
    {
        end.Cancel();
        waiting.Wait();
        own?.Dispose();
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
            TryOpen();
            if (LoginService != before && LoginService.Length > 0)
                MainThread.Post(Tell);
        }
    }

    void Tell()
    {
        LoginServices.Public = LoginService;
        ServerManager.Instance.InitGameURL();

        // What the lost lines led to won't come back.
        if (GNetReconnectManager.Instance.IsReconnecting)
            GameEvents.Game_Reconnect_Show_LoginWnd.Raise();
    }
}
