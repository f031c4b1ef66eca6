/*
 * Checks what the client derives from the current level's data and how the server can pause the
 * game or change its scene. Two tests set LevelData directly after Headless.Start, and the other
 * two enter a room and send server messages. Game and Data look up the current objects at each
 * use, so they hold on to nothing from an earlier client.
 */
using System.Numerics;
using Tovrin;

namespace Game.Tests;

public sealed class LevelTests
{
    static GameApp Game => GameApp.Instance;

    static LevelData Data => Game.GameData.CurLevelData;

    [Fact]
    public void LevelData_IsDerivedFromItsIds() => FreshClient.Run(static () =>
    {
        Headless.Start();
        Data.MapID = 1;
        Assert.Equal(("map/1000/save/valley.bytes", "map/1000/save/valley.json"), (Data.mapFilePath, Data.staticPrefabPath));
        // No map has the id 99. The paths then use the name "invalid" instead of failing or
        // keeping those of map 1.
        Data.MapID = 99;
        Assert.Equal(("map/1000/save/invalid.bytes", "map/1000/save/invalid.json"), (Data.mapFilePath, Data.staticPrefabPath));

        // Set before the dungeon, to show that an unknown dungeon leaves it alone: the id 99 is
        // kept, the UI type stays 3, and only the dungeon's type becomes UNKNOWN.
        Data.mainUIType = 3;
        Data.CurDungeonID = 99;
        Assert.Equal((99, 3, DungeonTypeE.UNKNOWN), (Data.CurDungeonID, Data.mainUIType, Data.CurDungeon));

        Game.GameData.Self.SelfUserId = 7;
        Assert.False(Data.IsMyRoom);
        Data.CurMasterID = 7;
        Assert.True(Data.IsMyRoom);
    });

    [Fact]
    public void Server_CanPauseTheGame() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        // Failed requests change nothing.
        const int Done = 0;
        const int Failed = 5;
        const int Pause = 0;
        const int Resume = 1;
        // Each row starts from the state that the row before has left. A failed resume comes while
        // the game is paused and a failed pause while it runs, so a client that ignored the result
        // would end up in the wrong state.
        foreach (var (result, operation, paused) in new[]
            { (Done, Pause, true), (Failed, Resume, true), (Done, Resume, false), (Failed, Pause, false) })
        {
            client.SendFromServer((ServerMessageID.ServerSwitchGameRsp,
                new Server_Switch_Game_Rsp { Result = result, Operator = operation }));
            Assert.Equal((paused, paused), (Game.LevelManager!.isPause, GameApp.Instance.UnitManager.Self!.IsLocked()));
        }
    });

    [Fact]
    public void Server_CanChangeTheScene() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        // If the server reports an error, the scene stays.
        client.SendFromServer((ServerMessageID.ServerJumpSceneNtf, new Server_Jump_Scene_Ntf { ErrorCode = 1 }));
        Assert.Equal(LevelTypeE.common, Game.LevelManager!.LevelType);

        // The ground and the player's position stay the same.
        var ground = Data.mapInfo!.Cast<TileInfo>().ToArray();
        var player = Game.UnitManager.Self!;
        player.Skin!.Position = new Vector3(3, 0, -2);
        player.Data!.Prop[ValueType.PropHealthCurrent] = 70;

        // Wait until the client has reported the movement and the stop.
        client.SentMessages.Clear();
        Headless.Until(() => client.SentMessages.Count == 2);
        // An event left over from entering the room could end the wait below before the new scene
        // is loaded.
        Headless.Events.Clear();
        client.SendFromServer((ServerMessageID.ServerJumpSceneNtf, new Server_Jump_Scene_Ntf()));
        Headless.Until(() => Headless.Events.Contains(GameMessage.LevelMsg_LoadSceneComplete));
        // Only the scene is of another type. The player is still in the same room.
        Assert.Equal((LevelTypeE.sandBox, LevelTypeE.common), (Game.LevelManager.LevelType, Data.LevelType));
        Assert.Equal(ground, Data.mapInfo!.Cast<TileInfo>());
        // Looked up again, because the change of scene may have put another object in the player's
        // place.
        player = Game.UnitManager.Self!;
        Assert.Equal((new Vector3(3, 0, -2), 70), (player.Skin!.Position, player.Data!.Prop[ValueType.PropHealthCurrent]));
    });

    /// <summary>These dungeons choose their music themselves.</summary>
    [Fact]
    public void RoguelikeWorld_IgnoresMusicAndAmbientSoundsOfTheServer() => FreshClient.Run(static () =>
    {
        Headless.Start();
        foreach (var (world, ignores) in new[] { (WorldType.WorldRoguelikeServer, true), (WorldType.WorldCommon, false) })
        {
            // PlayWorldBGM takes no argument and goes by the current world, so this is set first.
            // The roguelike world comes before the common one, which shows that both flags are
            // also cleared again.
            Data.CurPlayModel = world;
            GTovrinProtocolImpl.PlayWorldBGM();
            Assert.Equal((ignores, ignores), (Game.GameData.WorkDangerShield, Game.GameData.AMBShield));
        }
    });
}
