using System.Runtime.InteropServices;
using Engine;
using Engine.Audio;
using Engine.Display;
using Engine.Scenes;
using Engine.Ui;
using Game;
using Servers;

namespace Play;

/// <summary>Plays the game in a window, by default with its own servers.</summary>
static class PlayCommand
{
    /// <summary>Starts the launcher, then the game.</summary>
    /// <param name="server">The URL of a login service. If null, the world on this computer is used.</param>
    /// <param name="updates">A packed folder with updates. If null, the game's own content is used.</param>
    public static int Run(string? server, string? updates = null)
    {
        // World, intro image, update service and window open at the same time, because each takes long.
        using var world = server == null ? new SharedWorld() : null;

        // Released before the world closes, which takes a moment. Otherwise, a player who starts the game again at once would get the
        // folder for a second game, and somebody else's settings.
        string players = Path.Combine(Folders.Persistent, "players");
        using var folder = GameFolder.Take();
        using var settings = new PlayerSettings(players);
        var introImage = Task.Run(IntroImage.Load);
        WarmUp.Start();
        using var service = new UpdateService(updates ?? Folders.Packaged);
        var serving = Task.Run(() => service.Start());
        if (!OpenWindow())
            return 1;
        if (introImage.Result is { } image)
            IntroImage.Show(image);
        serving.Wait();
        UpdateServices.Release = UpdateServices.PreRelease = new Uri(service.Url).Authority;
        UpdateServices.Community = $"{service.Url}/files/{PanelFiles.Packaged.TrimEnd('/')}";
        UpdateServices.PlainHttp = true;
        Launcher.RegisterScene();
        Launcher.Prerequisite = world == null ? null : world.Open;
        return Play(world, server, Launcher.SceneName);
    }

    /// <summary>Opens the game's window and sound.</summary>
    /// <param name="isReplay">Whether the window shows a recording, and ignores the player's input.</param>
    /// <returns>False if there is no screen. An error message has been printed.</returns>
    public static bool OpenWindow(bool isReplay = false)
    {
        try
        {
            var window = new SdlWindow("Tovrin", 1280, 720);
            Screen.Open(isReplay ? new ScriptedWindow(window) : window);
            Speakers.Open(new SdlSoundDevice());
            return true;
        }
        catch (DisplayException e)
        {
            Console.Error.WriteLine(e.Message);
            return false;
        }
    }

    /// <summary>Plays in the open window until the game ends.</summary>
    /// <param name="world">The world on this computer. Null to play on other servers.</param>
    /// <param name="server">The URL of their login service.</param>
    /// <param name="scene">The first scene.</param>
    /// <param name="ending">Called before anything is closed.</param>
    public static int Play(
        SharedWorld? world, string? server = null, string scene = GameStart.SceneName, Action? ending = null)
    {
        var platform = Task.Run(LocalPlatform.Read);
        PlatformManager.Platform = () => platform.Result.Open();
        OZRIVideoAPI.Library = new LocalVideo();
        OVTManager.Context = new LocalVoice();
        Locale.ReadSystemSettings();
        WindowState.Restore();
        SceneLoader.Register(GameStart.SceneName, () =>
        {
            // Without the launcher, nothing has waited for the servers yet.
            world?.Open().Wait();
            LoginServices.Public = server ?? world!.LoginService;
            Console.WriteLine($"The login service is {LoginServices.Public}");
            new SceneObject(nameof(GameStart)).Add<GameStart>();
        });
        if (world != null)
            ServerManager.Guests = world.Guests;
        GameLoop.Closing = MayClose;
        SceneLoader.Load(scene);
        Run();
        ending?.Invoke();
        if (NetworkLog.Enabled)
            WriteReport();
        WindowState.Save();
        World.Clear();
        Speakers.Close();
        Screen.Close();
        return 0;
    }

    /// <summary>
    /// Runs until the window is closed. Signals that end the process also close it, so that everything is saved.
    /// </summary>
    public static void Run()
    {
        using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, End);
        using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, End);
        using var hungUp = PosixSignalRegistration.Create(PosixSignal.SIGHUP, End);
        GameLoop.Run();
    }

    /// <summary>Warns the player if other players would lose their connection.</summary>
    /// <returns>True if there is nothing to warn about, or if the scripts can't show the warning.</returns>
    static bool MayClose()
    {
        if (!GameApp.bInitialed || ServerManager.Guests() == "")
            return true;
        GameApp.Instance.DispatchEvent("QuitRequested");
        return GRoot.Instance.GetChild("QuestionWnd") == null;
    }

    static void End(PosixSignalContext signal)
    {
        signal.Cancel = true;
        GameLoop.Quit();
    }

    /// <summary>Writes traffic statistics. The messages themselves are already in a log.</summary>
    static void WriteReport()
    {
        Singleton<NetStreamLogger>.Instance.ToFile(Path.Combine(Folders.Persistent, "NetworkReport.txt"));
        Console.WriteLine($"All messages were logged in {Folders.Persistent}");
    }
}
