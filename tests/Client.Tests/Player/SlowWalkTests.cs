using System.Numerics;
using Tovrin;

namespace Game.Tests;

/// <summary>Every walk ends, also on a slow machine and at an obstacle.</summary>
public sealed class SlowWalkTests
{
    static PlayerSelf Self => GameApp.Instance.UnitManager.Self!;

    static PathfindingComponent Legs => Self.Component!.GetOrAddComponent<PathfindingComponent>();

    [Fact]
    public void WalkAroundACorner_EndsAfterLongFrames() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var corner = new Vector3(-1.5f, 0, 0.5f);
        var stuck = new List<Vector3>();
        for (int i = 0; i < 49; i++)
        {
            var goal = corner + new Vector3(i % 7 - 3, 0, i / 7 - 3);
            Self.Skin!.Position = new Vector3(-2.5f, 0, 1.5f);
            Legs.DisableCollider = true;
            Legs.Start([Self.Skin.Position, corner, goal]);
            for (int frame = 0; frame < 20 && Legs.Enable; frame++)
                Headless.Frame(1 / 3.0);
            if (Legs.Enable)
                stuck.Add(goal);
            Legs.Enable = false;
        }
        Assert.Empty(stuck);
    });

    /// <summary>The path is planned before distant obstacles are loaded, so its end may lie inside one.</summary>
    [Fact]
    public void WalkIntoAnObstacle_GivesUp() => FreshClient.Run(static () =>
    {
        using var valley = Begin(new Vector2(60, 38));
        Walk(new Vector3(86.6f, 0, 50));
    });

    [Fact]
    public void Walk_ContinuesWhenALockedAnimalIsLeftBehind() => FreshClient.Run(static () =>
    {
        using var valley = Begin(new Vector2(-3, 6));
        UnitBase? beast = null;
        PopulatedValley.Await(() => (beast = GameApp.Instance.UnitManager.UnitLst.Find(static unit =>
            unit is { Alive: true, Data.Prefab: "dockhare", SqrLengthWithHost: < 100 })) != null);
        GameApp.Instance.InteractionManager.CurrentLockObjectID = beast!.Data!.UserObjId;
        var goal = new Vector3(-50, 0, 60);
        Walk(goal);
        Assert.InRange(Vector3.Distance(Self.Skin!.Position, goal), 0, 1);
    });

    static PopulatedValley Begin(Vector2 start)
    {
        var valley = new PopulatedValley(start, """ "errands": { "done": [2000] } """, """{ "seconds": 100 }""");
        valley.Player.Enter();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        Headless.Wait(1);
        return valley;
    }

    static void Walk(Vector3 goal)
    {
        Self.OnPathFinding(goal);
        for (int frame = 0; frame < 900 && Self.State.CurState is HeroStatePathfinding; frame++)
            Headless.FrameWithServer(1 / 30.0);
        Assert.IsNotType<HeroStatePathfinding>(Self.State.CurState);
    }
}
