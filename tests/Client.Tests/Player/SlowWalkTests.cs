/*
 * Drives the player along paths in a headless client and checks that the walk ends, mostly close
 * to its goal. Self.OnPathFinding plans a path and puts the player into HeroStatePathfinding;
 * leaving that state is the sign that the walk is over. Two tests also hand their own points to
 * the PathfindingComponent. ClientInRoom is the plain setting, EnterValley the one with animals
 * and trees. Either must exist before Self or Pathfinding is read.
 */
using System.Numerics;
using Tovrin;

namespace Game.Tests;

/// <summary>Every walk ends, also on a slow machine and at an obstacle.</summary>
public sealed class SlowWalkTests
{
    static PlayerSelf Self => GameApp.Instance.UnitManager.Self!;

    static PathfindingComponent Pathfinding => Self.Component!.GetOrAddComponent<PathfindingComponent>();

    [Fact]
    public void WalkAroundACorner_EndsAfterLongFrames() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var corner = new Vector3(-1.5f, 0, 0.5f);
        var stuck = new List<Vector3>();

        // The goals are the 7 × 7 points around the corner.
        for (int i = 0; i < 49; i++)
        {
            // i % 7 and i / 7 run from 0 to 6, so the offsets run from -3 to 3. For i = 24 both
            // are 3, and the goal is the corner itself, which makes the last leg zero units long.
            var goal = corner + new Vector3(i % 7 - 3, 0, i / 7 - 3);
            Self.Skin!.Position = new Vector3(-2.5f, 0, 1.5f);
            Headless.FrameWithServer(1); // Otherwise, the server would move the player back.
            Pathfinding.DisableCollider = true;
            Pathfinding.Start([Self.Skin.Position, corner, goal]);
            // 20 frames of a third of a second give a walk less than 7 seconds. Enable turns false
            // when the walk ends, so a goal is stuck if it's still true afterwards.
            for (int frame = 0; frame < 20 && Pathfinding.Enable; frame++)
                Headless.FrameWithServer(1 / 3.0);
            if (Pathfinding.Enable)
                stuck.Add(goal);
            Pathfinding.Enable = false;
        }
        Assert.Empty(stuck);
    });

    /// <summary>Each click on the ground begins a new walk.</summary>
    [Fact]
    public void WalkThatRestartsInEachFrame_StillArrives() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var goal = new Vector3(-12, 0, -12);
        for (int frame = 0; frame < 12; frame++)
        {
            // The new walk begins before the frame moves the player, so a start that costs the
            // frame's movement would keep him in place forever.
            Self.OnPathFinding(goal);
            Headless.Frame(1);
        }
        Assert.InRange(Vector3.Distance(Self.Skin!.Position, goal), 0, 0.1f);
    });

    [Fact]
    public void PlayerWhomTheServerMovesBack_WalksAroundTheWaterAgain() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var (start, goal) = PositionsAcrossWater();
        Self.Skin!.Position = start;
        Self.netPosSyncCompoment!.Enable = false;
        Self.OnPathFinding(goal);
        // The player is nearly there, so the points around the water are behind him. From the
        // start, the rest of this path would no longer lead around it.
        AdvanceUntil(() => Vector3.Distance(Self.Skin.Position, goal) < 3);
        // Positions travel in hundredths. The cast comes before the multiplication, which loses
        // nothing here because the start has whole coordinates.
        Self.netSyncPosition(new Server_Pos_Sync
        {
            ObjId = Self.Data!.UserObjId, X = (int)start.X * 100, Z = (int)start.Z * 100, Type = MOVE_TYPE.TELEPORTING,
        });
        Assert.Equal(start, Self.Skin.Position);
        int framesInWater = 0;
        AdvanceUntil(() =>
        {
            // AdvanceUntil calls this once before a frame, so it can count frames while it waits.
            framesInWater += IsLand(Self.Skin.Position) ? 0 : 1;
            return Self.State.CurState is not HeroStatePathfinding;
        });
        Assert.InRange(Vector3.Distance(Self.Skin.Position, goal), 0, 0.1f);
        Assert.InRange(framesInWater, 0, 5); // Paths may cut corners.
    });

    /// <summary>The path is planned before distant obstacles are loaded, so its end may lie inside one.</summary>
    [Fact]
    public void WalkIntoAnObstacle_Ends() => FreshClient.Run(static () =>
    {
        using var valley = EnterValley(new Vector2(60, 38));
        Walk(new Vector3(86.6f, 0, 50));
    });

    [Fact]
    public void Walk_ContinuesWhenTheTargetedAnimalIsLeftBehind() => FreshClient.Run(static () =>
    {
        using var valley = EnterValley(new Vector2(-3, 6));
        UnitBase? animal = null;
        // The pattern compares a squared distance, so 100 stands for 10 units.
        Headless.PassTimeUntil(() => (animal = GameApp.Instance.UnitManager.UnitLst.Find(static unit =>
            unit is { Alive: true, Data.Prefab: "dockhare", SqrLengthWithHost: < 100 })) != null);
        GameApp.Instance.InteractionManager.CurrentLockObjectID = animal!.Data!.UserObjId;
        var goal = new Vector3(-50, 0, 60);
        Walk(goal);
        Assert.InRange(Vector3.Distance(Self.Skin!.Position, goal), 0, 1);
    });

    [Fact]
    public void BittenPlayer_StillArrives() => FreshClient.Run(static () =>
    {
        using var valley = EnterValley(new Vector2(-14, 12), NightTests.Night);
        var start = Self.Skin!.Position;
        var goal = start + new Vector3(0, 0, 6);
        var bites = Headless.Received<Server_Show_Take_Damage>();

        // On a straight path, the creature might miss. So the player walks in small circles until it has bitten.
        List<Vector3> path = [.. Enumerable.Range(0, 10_000).Select(i => start + new Vector3(MathF.Cos(i), 0, MathF.Sin(i)) * 0.2f), goal];
        // This sets the state that the last wait watches. Start then replaces the planned path
        // with the circles.
        Self.OnPathFinding(goal);
        Pathfinding.Start(path);
        Headless.PassTimeUntil(() => bites.Count > 0);
        // The goal is the last point, after 10,000 points on the circle, so the player skips what
        // is left of them.
        Pathfinding.SetCurrentMoveIndex(path.Count - 1);
        Headless.PassTimeUntil(static () => Self.State.CurState is not HeroStatePathfinding);
        Assert.InRange(Vector3.Distance(Self.Skin.Position, goal), 0, 0.1f);
    });

    /// <summary>Trees only come into view on the way, so the first path may lead through them.</summary>
    [Fact]
    public void LongWalksThroughTheForest_Arrive() => FreshClient.Run(static () =>
    {
        using var valley = EnterValley(new Vector2(-3, 6));
        foreach (var goal in new Vector3[] { new(-50, 0, 60), new(0, 0, 2), new(-45, 0, 20), new(2, 0, 3) })
        {
            Self.OnPathFinding(goal);
            for (int frame = 0; frame < 200 && Self.State.CurState is HeroStatePathfinding; frame++)
                Headless.FrameWithServer(0.2);
            Assert.InRange(Vector3.Distance(Self.Skin!.Position, goal), 0, 2);
        }
    });

    static bool IsLand(Vector3 position) =>
        WorldMapManager.GroundWalkable(GameApp.Instance.LevelManager!.WorldMap!.GetGroundUnderFeet(position));

    /// <summary>Two positions with water in between, and a path around it.</summary>
    static (Vector3 Start, Vector3 Goal) PositionsAcrossWater()
    {
        var across = new Vector3(16, 0, 0);
        for (int i = 0; i < 80 * 80; i++)
        {
            // The grid has a step of 2 and runs from -80 to 78 on both axes. Whole numbers also
            // allow the exact comparison with the path's end.
            var start = new Vector3(i % 80 * 2 - 80, 0, i / 80 * 2 - 80);
            // Only the middle, 8 units from either side, is checked for water. The path must end
            // exactly on the other side; one that ends elsewhere doesn't count as a way around.
            if (IsLand(start) && IsLand(start + across) && !IsLand(start + across / 2)
                && GameApp.Instance.LevelManager!.WorldMap!.FindPathToArea(start, start + across, 0, out _)[^1] == start + across)
                return (start, start + across);
        }
        throw new InvalidOperationException("There are no such positions");
    }

    static void AdvanceUntil(Func<bool> done)
    {
        // 900 frames are 30 seconds. When they run out, the method returns without an error, so
        // the caller has to check the result.
        for (int frame = 0; frame < 900 && !done(); frame++)
            Headless.FrameWithServer(1 / 30.0);
    }

    static PopulatedValley EnterValley(Vector2 start, string room = """{ "seconds": 100 }""")
    {
        var valley = new PopulatedValley(start, """ "errands": { "done": [2000] } """, room);
        valley.Player.Enter();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        Headless.Wait(1);
        return valley;
    }

    static void Walk(Vector3 goal)
    {
        Self.OnPathFinding(goal);
        AdvanceUntil(static () => Self.State.CurState is not HeroStatePathfinding);
        Assert.IsNotType<HeroStatePathfinding>(Self.State.CurState);
    }
}
