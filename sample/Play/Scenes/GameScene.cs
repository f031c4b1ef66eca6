using Game;
using Scenes;

namespace Play.Scenes;

/// <summary>A test scene that needs the client: assets and animations work as in the game, but there is no server.</summary>
public abstract class GameScene : TestScene
{
    protected sealed override void Build()
    {
        var host = GCore.Instance!;
        host.GCoreStart(new EmptyGame());
        RM.GetInstance().Setup(host);
        Furnish();
    }

    /// <summary>Creates the contents of the scene.</summary>
    protected abstract void Furnish();

    /// <summary>A game that only unloads unused animations.</summary>
    sealed class EmptyGame : IGame
    {
        protected override void OnInitialBegin() { }

        protected override void OnInitialEnd() { }

        protected override void OnUpdate() { }

        protected override void OnLateUpdate() => JAnimLoader.UpdateLife();

        protected override void OnDestroy() { }
    }
}
