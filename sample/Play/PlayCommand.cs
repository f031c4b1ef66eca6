using Engine;
using Engine.Audio;
using Engine.Display;
using Engine.Scenes;
using Game;

namespace Play;

/// <summary>Plays the game in a window, with servers of its own unless told others.</summary>
static class PlayCommand
{
    const string Width = "WindowWidth";
    const string Height = "WindowHeight";
    const string FullScreen = "WindowFullScreen";

    /// <param name="server">Address of a login service; null starts a world on this machine.</param>
    public static int Run(string? server)
    {
        try
        {
            Screen.Open(new SdlWindow("Tovrin", 1280, 720));
        }
        catch (DisplayException e)
        {
            Console.Error.WriteLine(e.Message);
            return 1;
        }
        using var world = server == null ? new SharedWorld() : null;
        server ??= world!.LoginService;
        if (server.Length == 0)
        {
            Console.Error.WriteLine("Another game is just opening or closing its world. Please start again in a moment.");
            Screen.Close();
            return 1;
        }
        Console.WriteLine($"The login service is {server}");
        LoginServices.Public = server;
        RestoreWindow();
        Speakers.Open(new SdlSoundDevice());
        GameStart.RegisterScene();
        SceneLoader.Load(GameStart.SceneName);
        GameLoop.Run();
        KeepWindow();
        World.Clear();
        Speakers.Close();
        Screen.Close();
        return 0;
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
