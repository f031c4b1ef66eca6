using Game;
using Scenes;

namespace Play.Scenes;

/// <summary>A test scene that needs the client: assets load and animations live as in the game, without a server.</summary>
public abstract class GameScene : TestScene
{
    protected sealed override void Build()
    {
        var host = GCore.Instance!;
        host.GCoreStart(new Stage());
        RM.GetInstance().Setup(host);
        Furnish();
    }

    /// <summary>Makes what is to be seen.</summary>
    protected abstract void Furnish();

    /// <summary>A game that only lets unused animations go.</summary>
    sealed class Stage : IGame
    {
        protected override void OnInitialBegin() { }

        protected override void OnInitialEnd() { }

        protected override void OnUpdate() { }

        protected override void OnLateUpdate() => JAnimLoader.UpdateLife();

        protected override void OnDestroy() { }
    }
}
