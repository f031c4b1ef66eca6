using System.Numerics;
using Game;

namespace Play.Scenes;

/// <summary>A screen that is made of a template and code. Its button enters the level, where the screen opens again.</summary>
public sealed class TestScreen : LevelScene
{
    protected override string Map => "valley";

    protected override void Furnish(WorldMapManager map)
    {
        GameApp.Instance.GameData.Self.SelfUserId = 1;
        Crowd.AddUnit(1, "player", Vector3.Zero, direction: 0, "idle_loop");
        GGUI.UIManager.Instance.Open<TestUIMediator>();
    }
}
