using Engine;
using Engine.Audio;
using Engine.Display;
using Engine.Scenes;
using Game;
using Servers;

namespace Play;

/// <summary>Plays the game in a window, with servers of its own unless told others.</summary>
static class PlayCommand
{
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
        using var world = server == null ? OpenWorld(ref server) : null;
        if (string.IsNullOrEmpty(server))
        {
            Console.Error.WriteLine("Another game is just opening or closing its world. Please start again in a moment.");
            Screen.Close();
            return 1;
        }
        Console.WriteLine($"The login service is {server}");
        LoginServices.Public = server;
        Speakers.Open(new SdlSoundDevice());
        GameStart.RegisterScene();
        SceneLoader.Load(GameStart.SceneName);
        GameLoop.Run();
        World.Clear();
        Speakers.Close();
        Screen.Close();
        return 0;
    }

    /// <summary>A second game joins the world of the first, as they have one folder.</summary>
    static LocalWorld? OpenWorld(ref string? server)
    {
        try
        {
            var world = new LocalWorld(Path.Combine(Folders.Persistent, "world"), maps: PackedMaps.Read);
            server = world.Login.Url;
            return world;
        }
        catch (FolderTakenException e)
        {
            server = e.Address;
            return null;
        }
    }
}
