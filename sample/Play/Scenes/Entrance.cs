/*
 * Starts the client against a LocalWorld of its own, with the data of both in one temporary folder
 * that is set up before GCoreStart.
 */
using Game;
using Scenes;
using Servers;

namespace Play.Scenes;

/// <summary>The game from the start, with a new world that is deleted afterwards.</summary>
public sealed class Entrance : TestScene
{
    string folder = "";
    LocalWorld? world;

    protected override void Build()
    {
        folder = Directory.CreateTempSubdirectory("entrance-").FullName;
        Engine.Folders.Persistent = Path.Combine(folder, "client");
        world = new LocalWorld(Path.Combine(folder, "world"));
        LoginServices.Public = world.Login.Url;
        GCore.Instance!.GCoreStart(new GameApp());
    }

    public override void Close()
    {
        base.Close();
        // The world's data lies in the folder, so it must be closed before the folder is deleted.
        world?.Dispose();
        Directory.Delete(folder, recursive: true);
    }
}
