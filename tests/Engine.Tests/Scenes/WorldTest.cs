namespace Engine.Tests.Scenes;

/// <summary>The base of tests for the scene.</summary>
[Collection(nameof(EngineThread))]
public abstract class WorldTest
{
    protected static void InWorld(Action test) => EngineThread.Run(test);
}
