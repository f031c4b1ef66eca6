using System.Numerics;
using Game;

namespace Play.Scenes;

/// <summary>A screen made of a template and code that listens to it. Its button enters the level, in which it is opened again.</summary>
public sealed class TestScreen : LevelScene
{
    protected override string Map => "valley";

    protected override void Furnish(WorldMapManager map)
    {
        GameApp.Instance.GameData.Self.SelfUserId = 1;
        Crowd.Join(1, "player", Vector3.Zero, 0, "idle_loop");
        GGUI.UIManager.Instance.Open<TestUIMediator>();
    }
}
