using System.Numerics;
using Engine.Scenes;
using Tovrin;

namespace Game.Tests;

/// <summary>Homes consist of squares that can be unlocked. The squares 420 to 423 lie in a row from west to east.</summary>
public sealed class HomeAreaTests
{
    [Fact]
    public void LockedLand_StopsPlayerAndCamera() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var map = new HomeWorldMap();
        Assert.False(map.CheckIsUnlock(Vector3.One));
        map.InitHomeTile([420, 421]);
        (Vector3 Place, bool Open)[] places =
        [
            (new(0.1f, 0, 0.1f), true), (new(15.9f, 0, 15.9f), true), (new(-15.9f, 0, 8), true), (new(16.5f, 0, 8), false),
            (new(8, 0, 16.5f), false), (new(8, 0, -0.5f), false), (new(500, 0, 0), false),
        ];
        foreach (var (position, open) in places)
            Assert.Equal((position, open), (position, map.CheckIsUnlock(position)));
        Assert.True(map.CheckIsCanlock(422) && !map.CheckIsCanlock(423));

        // The camera stops at locked land, and can look further when the next square is unlocked.
        var tile = map.GetTile(421)!;
        Assert.Equal(new Vector3(12, 0, 4), tile.GetCameraLookPosition(new Vector3(20, 0, 1)));
        map.UnlockTile(422);
        map.UnlockTile(-1); // There is no such square.
        Assert.Equal(new Vector3(16, 0, 4), tile.GetCameraLookPosition(new Vector3(20, 0, 1)));
        Assert.True(map.CheckIsUnlock(new Vector3(16.5f, 0, 8)) && map.CheckIsCanlock(423));
        Assert.Equal(3, map.CountOfUnlockedTiles);

        // The marker of locked land stays until the effect covers it.
        var marker = World.Find("423")!;
        map.UnlockTile(423);
        foreach (bool stays in new[] { true, false })
        {
            Headless.Frame(0.06);
            Assert.Equal(stays, marker.Alive);
        }

        // The config table may define squares that are too narrow for the camera to keep its distance from locked land.
        DBManager.Getinstance().GetResgamesettingList().Rows.Single(static row => row.Key == "arearange").Value = "6";
        map.InitHomeTile([421]);
        Assert.Equal(new Vector3(2, 0, 2), map.GetTile(421)!.GetCameraLookPosition(new Vector3(3, 0, 3)));
    });

    [Fact]
    public void Walk_LeadsAroundLockedLand() => FreshClient.Run(static () =>
    {
        using var client = BuildModeTests.EnterHome();
        var map = (HomeWorldMap)GameApp.Instance.LevelManager!.WorldMap!;
        map.UnlockTile(422);
        map.UnlockTile(393); // north of 422
        var (start, goal) = (new Vector3(2, 0, 14), new Vector3(18, 0, 30));
        var path = map.FindPathToArea(start, goal, 0, out _);
        Assert.Equal((start, goal), (path[0], path[^1]));
        for (int i = 1; i < path.Count; i++)
            Assert.True(map.CheckIsUnlock((path[i - 1] + path[i]) / 2));
    });

    /// <summary>This must also work after the server has sent the list of unlocked tiles again.</summary>
    [Fact]
    public void TileNextToThePlayer_ShowsWhichConditionsAreMet() => FreshClient.Run(static () =>
    {
        using var client = BuildModeTests.EnterHome();
        var game = GameApp.Instance;
        game.GameData.CurLevelData.CurMasterID = (int)game.GameData.Self.SelfUserId;
        game.UnitManager.Self!.Skin!.Position = new Vector3(14, 0, 8);
        for (int i = 0; i < 2; i++)
        {
            Headless.Until(static () => HomeWorldMap.Instance!.GetTile(422)!.ConditionMission);

            // If the next square requires a quest, it can be unlocked as soon as that is finished.
            int task = game.TaskManager.TotalDict.Keys.First(id => !game.TaskManager.IsTaskCompleted(id));
            HomeWorldMap.Instance!.GetTile(422)!.Config!.NeedTask = task;
            const int AnotherTask = 0;
            foreach (int finished in new[] { AnotherTask, task })
            {
                client.SendFromServer((ServerMessageID.ServerTaskScheduleNtf, new Server_TaskSchedule_Ntf
                {
                    Tasks = { new Task_Entry { TaskId = finished, Status = (int)TaskState.Finished } },
                }));
                Headless.Time.Advance(2); // The finished quest stays visible for a moment.
                Headless.Until(() => HomeWorldMap.Instance.GetTile(422)!.ConditionMission == (finished != AnotherTask));
            }
            client.SendFromServer((ServerMessageID.ServerUnlockMapList, new Server_UnlockMapList { Unlockmaplist = { 421 } }));
        }
    });

    /// <summary>The connection may break before the server responds.</summary>
    [Fact]
    public void UnansweredLandRequest_IsRepeated() => FreshClient.Run(static () =>
    {
        using var client = BuildModeTests.EnterHome();
        LuaInstance.luaEnv.Run("require('Building').LandOffer(422).act()");

        // Sent when the player is back in the room after a lost connection.
        client.SendFromServer((ServerMessageID.ServerReadyRsp, new Server_Ready_Rsp()));
        AssertRequested(422, 422);
        LuaInstance.luaEnv.Run("require('Building').LandOffer(423).act()");
        const int Rejected = 1;
        client.SendFromServer((ServerMessageID.ServerHomeMapUnlock, new Server_HomeMap_Unlock { Mapidx = 423, Succ = Rejected }));
        client.SendFromServer((ServerMessageID.ServerReadyRsp, new Server_Ready_Rsp()));
        AssertRequested(422, 422, 423);

        void AssertRequested(params int[] tiles)
        {
            // This message arrives after all earlier requests.
            int before = LevelUps();
            GNetUtil.SendNetMessage(new Client_Home_LvUp(), GGameTcpConnect.Name);
            Headless.Until(() => LevelUps() > before);
            Assert.Equal(tiles, client.SentMessages.Requests(ClientMessageID.ClientHomeMapUnlock, Client_HomeMap_Unlock.Parser)
                .Select(request => request.Mapidx));
        }

        int LevelUps() => client.SentMessages.Requests(ClientMessageID.ClientHomeLvUp, Client_Home_LvUp.Parser).Length;
    });

    [Fact]
    public void QuestTargetsOnLockedLand_AreIgnored() => FreshClient.Run(static () =>
    {
        const uint Outside = 901;
        const uint Inside = 902;
        using var client = BuildModeTests.EnterHome();
        var units = GameApp.Instance.UnitManager;
        units.Self!.Skin!.Position = new Vector3(1, 0, 1);
        foreach (var (id, position) in new[] { (Outside, new Vector3(-1, 0, 1)), (Inside, new Vector3(8, 0, 8)) })
            UnitStage.Create(new() { UserObjId = id, Prefab = "dockhare", Prop = new() { ObjId = id } }).Skin!.Position = position;
        Assert.Equal(Outside, units.GetNearest("dockhare")!.Data!.UserObjId);
        Assert.Equal(Inside, TaskTraceManager.Instance.FindNearest("dockhare")!.Data!.UserObjId);
    });

    [Fact]
    public void SearchInOverlappingTiles_Ends()
    {
        var tiles = Enumerable.Range(1, 9).Select(index => new HomeWorldMap.HomeTileInfo(index)).ToList();
        var tree = BVH.BuildBVH(tiles);
        Assert.False(tree.CheckIsUnlock(tree, Vector3.Zero));
    }

    /// <summary>The visible side depends on the rotations of the fence and the camera.</summary>
    [Theory]
    [InlineData(90, 0, ActorFaceEnum.FACING_DOWN)]
    [InlineData(90, 45, ActorFaceEnum.FACING_DOWNRIGHT)]
    [InlineData(90, 90, ActorFaceEnum.FACING_RIGHT)]
    [InlineData(90, 180, ActorFaceEnum.FACING_UP)]
    [InlineData(450, 22.5f, ActorFaceEnum.FACING_DOWN)]
    [InlineData(10, 0, ActorFaceEnum.FACING_NONE)]
    public void Fence_ShowsTheSideThatFacesTheCamera(int rotation, float yaw, ActorFaceEnum side) =>
        Assert.Equal(side, FenceAnimationState.GetTargetAnimation(rotation, yaw));
}
