using Engine.Scenes;

namespace Engine.Tests.Scenes;

/// <summary>The base of tests for the scene. Each test starts and ends with an empty scene.</summary>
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
