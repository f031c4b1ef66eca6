/*
 * Prepares a client for animation tests and drives it frame by frame. Start comes first: it sets
 * up the asset folders, starts the core with the shared Units and then writes both files of each
 * animal. Tests then call Show to create a renderer and Frames to let time pass, and may exchange
 * or delete files with Put and Remove in between.
 */
using Engine;
using Engine.Scenes;

namespace Game.Tests;

/// <summary>A client without a window, whose asset folders contain <see cref="SampleAnimal"/> under the given names.</summary>
static class AnimFolders
{
    public static TestUnits Units { get; } = new();

    public static void Start(params string[] names)
    {
        AssetFolders.Start([.. names.Select(name => ($"tex/{name}:tex/{name}/atlas-0.png", ""))]);
        GCore.Instance!.GCoreStart(new GameApp { FairyManager = new NoFairyUtils(), UnitManager = Units });
        foreach (string name in names)
            Put(name, SampleAnimal.Animations(name), SampleAnimal.Build(name));
    }

    public static void Put(string name, byte[] animations, byte[] build)
    {
        AssetFolders.PutFile(Folders.Packaged, $"animFile/{name}/anim.bytes", animations);
        AssetFolders.PutFile(Folders.Packaged, $"animFile/{name}/build.bytes", build);
    }

    /// <summary>
    /// Deletes both files with their folder, and throws if the folder doesn't exist.
    /// </summary>
    public static void Remove(string name) => Directory.Delete(Path.Combine(Folders.Packaged, "animFile", name), recursive: true);

    public static JAnimRender Show(string name, string animation, bool loop = true, bool async = false)
    {
        var renderer = new SceneObject(name).Add<JAnimRender>();
        // Set before the build and bank, so that the choice is in place when they are requested.
        renderer.BLoadAsync = async;
        renderer.SetBuild(name);
        renderer.SetBank(name);
        renderer.Play(animation, ActorFaceEnum.FACING_DOWN, loop);
        return renderer;
    }

    /// <summary>
    /// The time is per frame, not the total: Frames(10, 0.1) advances by one second.
    /// </summary>
    public static void Frames(int count, double seconds)
    {
        for (int i = 0; i < count; i++)
            Headless.Frame(seconds);
    }
}
