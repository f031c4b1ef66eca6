using System.Runtime.InteropServices;
using Engine;
using Engine.Audio;
using Engine.Display;
using Engine.Scenes;
using Engine.Ui;
using Game;
using Servers;

namespace Play;

/// <summary>Plays the game in a window, with servers of its own unless told others.</summary>
static class PlayCommand
{
    const string Width = "WindowWidth";
    const string Height = "WindowHeight";
    const string FullScreen = "WindowFullScreen";

    /// <summary>Plays from the launcher on.</summary>
    /// <param name="server">Address of a login service; null starts a world on this machine.</param>
    /// <param name="updates">The packed folder that updates come from; null is the game's own.</param>
    public static int Run(string? server, string? updates = null)
    {
        // Servers, picture and window take as long to open, and don't need each other.
        var world = server == null ? new SharedWorld() : null;
        var picture = Task.Run(FirstPicture.Read);
        Rehearsal.Begin();
        using var service = new UpdateService(updates ?? Folders.Packaged);
        var serving = Task.Run(() => service.Start());
        if (!OpenWindow())
        {
            world?.Dispose();
            return 1;
        }
        if (picture.Result is { } seen)
            FirstPicture.Show(seen);
        serving.Wait();
        UpdateServices.Release = UpdateServices.PreRelease = new Uri(service.Url).Authority;
        UpdateServices.Community = $"{service.Url}/files/{PanelFiles.Packaged.TrimEnd('/')}";
        UpdateServices.PlainHttp = true;
        Launcher.RegisterScene();
        Launcher.Awaited = world == null ? null : world.Open;
        return Play(server, Launcher.SceneName, world: world);
    }

    /// <summary>Opens the game's window, with its sound.</summary>
    /// <param name="watched">Somebody else plays, and the window only shows it.</param>
    /// <returns>False, and a line, where there is no screen.</returns>
    public static bool OpenWindow(bool watched = false)
    {
        try
        {
            var window = new SdlWindow("Tovrin", 1280, 720);
            Screen.Open(watched ? new ScriptedWindow(window) : window);
            Speakers.Open(new SdlSoundDevice());
            return true;
        }
        catch (DisplayException e)
        {
            Console.Error.WriteLine(e.Message);
            return false;
        }
    }

    /// <summary>Plays until the game ends, in the window that is open.</summary>
    /// <param name="scene">The first one.</param>
    /// <param name="ending">Called while everything is still there.</param>
    /// <param name="world">That of this machine, when it was begun before.</param>
    public static int Play(
        string? server, string scene = GameStart.SceneName, Action? ending = null, SharedWorld? world = null)
    {
        using var own = server == null ? world ?? new SharedWorld() : null;
        PlatformManager.Platform = OpenPlatform;
        OZRIVideoAPI.Library = new LocalVideo();
        Locale.Follow();
        RestoreWindow();
        SceneLoader.Register(GameStart.SceneName, () =>
        {
            // Nobody asked for the servers before.
            own?.Open().Wait();
            LoginServices.Public = server ?? own!.LoginService;
            Console.WriteLine($"The login service is {LoginServices.Public}");
            if (own is { IsJoined: true })
                ServerManager.Instance.StartWithoutAccount();
            new SceneObject(nameof(GameStart)).Add<GameStart>();
        });
        if (own != null)
            ServerManager.Guests = own.Guests;
        GameLoop.Closing = MayClose;
        SceneLoader.Load(scene);
        Run();
        ending?.Invoke();
        if (NetworkLog.Wanted)
            WriteReport();
        KeepWindow();
        World.Clear();
        Speakers.Close();
        Screen.Close();
        return 0;
    }

    /// <summary>Runs until the window is closed. Who ends the process closes it, so that everything is kept.</summary>
    public static void Run()
    {
        using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, End);
        using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, End);
        using var hungUp = PosixSignalRegistration.Create(PosixSignal.SIGHUP, End);
        GameLoop.Run();
    }

    /// <summary>Warns the player if others would lose their connection. Closing the window again quits without an answer.</summary>
    static bool MayClose()
    {
        if (!GameApp.bInitialed || ServerManager.Guests() == "" || GRoot.Instance.GetChild("QuestionWnd") != null)
            return true;
        GameApp.Instance.DispatchEvent("QuitRequested");
        return false;
    }

    static void End(PosixSignalContext signal)
    {
        signal.Cancel = true;
        GameLoop.Quit();
    }

    /// <summary>The platform of this machine.</summary>
    static BasePlatform OpenPlatform()
    {
        var platform = LocalPlatform.Read();
        var core = new LocalCore(platform, static () => LoginServices.Public);
        new Zephyx(core).Initialize(InitializeInfo.OfThisGame);
        return new OzriPlatform(platform.GameId, new LocalAdapter(platform), new Qdir(core));
    }

    /// <summary>What the messages came to, beside the log of each.</summary>
    static void WriteReport()
    {
        Singleton<NetStreamLogger>.Instance.ToFile(Path.Combine(Folders.Persistent, "NetworkReport.txt"));
        Console.WriteLine($"All messages were logged in {Folders.Persistent}");
    }

    /// <summary>The window opens as the player left it.</summary>
    static void RestoreWindow()
    {
        if (Preferences.Has(Width) && Preferences.Has(Height))
            Screen.SetSize(Preferences.GetInt(Width), Preferences.GetInt(Height));
        Screen.FullScreen = Preferences.GetInt(FullScreen) != 0;
    }

    static void KeepWindow()
    {
        Preferences.Set(FullScreen, Screen.FullScreen ? 1 : 0);
        if (Screen.FullScreen)
            return;
        Preferences.Set(Width, Screen.Width);
        Preferences.Set(Height, Screen.Height);
    }
}
