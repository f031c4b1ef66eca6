using Engine.Scenes;

namespace Game;

/// <summary>Only loads the first scene, because the game's files don't have to be copied.</summary>
public sealed class GameSetup : BaseGameSetup
{
    public override void SetWork() => SceneLoader.Load("SampleScene");

    public override void TaskContainerProgress(int progress) { }
}
