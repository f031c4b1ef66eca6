using Engine.Scenes;

namespace Engine.Tests.Scenes;

/// <summary>Tests that have the scene to themselves.</summary>
[Collection(nameof(EngineThread))]
public abstract class WorldTest
{
    protected static void InWorld(Action test) => EngineThread.Run(() =>
    {
        World.Clear();
        try
        {
            test();
        }
        finally
        {
            World.Clear();
        }
    });
}
