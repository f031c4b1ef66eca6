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
        Speakers.Open(new SdlSoundDevice());
        using var world = server == null
            ? new LocalWorld(Path.Combine(Folders.Persistent, "world"), maps: PackedMaps.Read)
            : null;
        LoginServices.Public = server ?? world!.Login.Url;
        GameStart.RegisterScene();
        SceneLoader.Load(GameStart.SceneName);
        GameLoop.Run();
        World.Clear();
        Speakers.Close();
        Screen.Close();
        return 0;
    }
}
