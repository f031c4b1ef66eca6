using Engine.Scenes;

namespace Game;

/// <summary>The game's own set-up: its files need no copying, so it only opens the first scene.</summary>
public sealed class GameSetup : BaseGameSetup
{
    public override void SetWork() => SceneLoader.Load("SampleScene");

    public override void TaskContainerProgress(int progress) { }
}
