using Engine;
using Tovrin;

namespace Game.Tests;

/// <summary>What is known of a level, and what the server does with it while the player is there.</summary>
public sealed class LevelTests
{
    static GameApp Game => GameApp.Instance;

    static LevelData Data => Game.GameData.CurLevelData;

    [Fact]
    public void NumbersNameMapAndDungeon() => FreshClient.Run(static () =>
    {
        Headless.Start();
        Data.MapID = 1;
        Assert.Equal(("map/1000/save/valley.bytes", "map/1000/save/valley.json"), (Data.mapFilePath, Data.staticPrefabPath));
        Data.MapID = 99;
        Assert.Equal(("map/1000/save/invalid.bytes", "map/1000/save/invalid.json"), (Data.mapFilePath, Data.staticPrefabPath));

        Data.mainUIType = 3;
        Data.CurDungeonID = 99;
        Assert.Equal((99, 3, DungeonTypeE.UNKNOWN), (Data.CurDungeonID, Data.mainUIType, Data.CurDungeon));

        Game.GameData.Self.SelfUserId = 7;
        Assert.False(Data.IsMyRoom);
        Data.CurMasterID = 7;
        Assert.True(Data.IsMyRoom);
    });

    [Fact]
    public void TheServerHoldsTheGame() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        foreach (var (result, operation, held) in new[] { (0, 0, true), (5, 1, true), (0, 1, false), (5, 0, false) })
        {
            visitor.Tell((ServerMessageID.ServerSwitchGameRsp,
                new Server_Switch_Game_Rsp { Result = result, Operator = operation }));
            visitor.AssertHears();
            Assert.Equal((held, held), (Game.LevelManager!.isPause, GameApp.Instance.UnitManager.Self!.IsLocked()));
        }
    });

    [Fact]
    public void TheServerSendsThePlayerToAnotherScene() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        visitor.Tell((ServerMessageID.ServerJumpSceneNtf, new Server_Jump_Scene_Ntf { ErrorCode = 1 }));
        visitor.AssertHears();
        Assert.Equal(LevelTypeE.common, Game.LevelManager!.LevelType);
        visitor.Said.Clear();
        visitor.Tell(
            (ServerMessageID.ServerJumpSceneNtf, new Server_Jump_Scene_Ntf()),
            (ServerMessageID.ServerCreatureAppear, new Server_Creature_Appear { Creature = visitor.Room.Player.Comm }));
        Headless.Until(() => visitor.Said.Count == 4);
        visitor.Said.AssertSaid("ServerJumpSceneNtf ServerCreatureAppear ClientReadyNtf ServerReadyRsp");
        Assert.Equal((LevelTypeE.sandBox, true), (Game.LevelManager.LevelType, Game.CheckHostDataLoadOver()));
    });

    [Fact]
    public void EveryWorldBeginsWithItsOwnMusic() => FreshClient.Run(static () =>
    {
        Headless.Start();
        foreach (var (world, shielded) in new[] { (WorldType.WorldRoguelikeServer, true), (WorldType.WorldCommon, false) })
        {
            Data.CurPlayModel = world;
            GTovrinProtocolImpl.PlayWorldBGM();
            Assert.Equal((shielded, shielded), (Game.GameData.WorkDangerShield, Game.GameData.AMBShield));
        }
    });
}
