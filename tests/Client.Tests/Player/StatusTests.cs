/*
 * Runs a client in the test process against messages that the tests send in the server's name, and
 * checks what the player then sees and hears. The tests run inside FreshClient.Run and read the
 * results from the game's singletons, such as GameApp, SoundManager and HomeVisitorManager. Game
 * time moves on only in steps that a test asks for, so time limits are checked by asserting
 * shortly before and shortly after them. Within a test the steps build on each other: later checks
 * rely on the state, the clock and the sounds that earlier ones left behind.
 */
using System.Numerics;
using Tovrin;

namespace Game.Tests;

/// <summary>The status of the player, and of the home that they visit.</summary>
public sealed class StatusTests
{
    /// <summary>
    /// Looked up again on each use, so it follows the current player. It can be used only while
    /// there is one.
    /// </summary>
    static PlayerSelf Self => GameApp.Instance.UnitManager.Self!;

    [Fact]
    public void ChangesOfThePlayersStatus_AreShownAndHeard() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        Assert.Empty(PlayedSounds());
        // Drops the events recorded so far, so that the single level-up event below must come from
        // the changes sent here.
        Headless.Events.Clear();
        string build = Self.Skin!.WexaAnimRender!.BuildName;
        // The three values travel in one message. The next message raises health from 40 to 60,
        // which is what sounds like a gain.
        Change((ValueType.PropHealthCurrent, 40), (ValueType.PropSanityCurrent, 50), (ValueType.PropNewLevel, 2));
        Change((ValueType.PropHealthCurrent, 60));

        // Losing health has no sound. Low sanity changes the look of some units, but not of the player.
        Assert.Equal(["HUD/sanity_down", "HUD/health_up"], PlayedSounds());
        Assert.Equal((50, build), (GameApp.Instance.UnitManager.PlayerSelfSan, Self.Skin.WexaAnimRender.BuildName));
        Assert.Single(Headless.Events, GameMessage.PlayerSelfLevelUp);

        // When a dead player is revived, the camera moves closer for a while.
        var camera = GameApp.Instance.LevelManager!.CameraCtrl!.CameraMove!;
        // A known distance to return to: two seconds after the revival the camera must be at 10 to
        // 11, and after ten seconds back at 15.
        camera.CurrentDistance = 15;
        Change((ValueType.PropGhostFlag, 1));
        Assert.Contains(GameMessage.LevelMsg_RoleEndPathfinding, Headless.Events);
        Change((ValueType.PropGhostFlag, 0));
        Wait(2);
        Assert.InRange(camera.CurrentDistance, 10, 11);
        Wait(8);
        Assert.Equal(15, camera.CurrentDistance, 0.1);

        // A fight ends after half a minute even if the server doesn't report it. Earlier fights don't count.
        Change((ValueType.PropFightState, 1));
        // The first fight has run for 20 seconds when it is ended and a new one begins. After 29
        // more seconds, 49 since the first start, the player must still fight, and after 31 the
        // limit of the second fight has passed.
        Wait(20);
        Assert.True(Self.InFightState());
        Change((ValueType.PropFightState, 0));
        Change((ValueType.PropFightState, 1));
        Wait(29);
        Assert.True(Self.InFightState());
        Wait(2);
        Assert.False(Self.InFightState());

        // The music of a fight ends ten seconds after the last hit.
        Self.StartBattleBgm();
        Wait(6);
        // The second hit restarts the ten seconds. The music state must last 15 seconds after the
        // first hit, which is 9 after the second, and be over at 11.
        Self.StartBattleBgm();
        Wait(9);
        Assert.True(Self.InBattle);
        Wait(2);
        Assert.False(Self.InBattle);
        Self.StartBattleBgm();
        Assert.True(MusicPlays());
        // Cancelling must stop the music at once, so no frame runs before the next check.
        Self.CancelBattleBgm();
        Assert.False(MusicPlays());

        Self.JumpHoleStart();
        Assert.True(WeatherManager.Instance.WeatherObj!.overrideAmbientColor);
        // The jump ends by itself: nine seconds later, both its flag and the override of the
        // ambient colour must be gone.
        Wait(9);
        Assert.Equal((false, false), (Self.JumpHole, WeatherManager.Instance.WeatherObj.overrideAmbientColor));

        // Sends all given changes for the player's own unit in a single message, so they arrive
        // together.
        void Change(params (ValueType Type, int Value)[] changes)
        {
            var prop = new Server_Prop { ObjId = Self.Data!.UserObjId };
            foreach (var (type, value) in changes)
                prop.PropertyInt.Add(new Property_Info_int { Type = type, Value = value });
            client.SendFromServer((ServerMessageID.ServerPropChange, new Server_Prop_Change { Prop = prop }));
        }

        // Lists the names of the interface sounds that are registered for the stage camera. The
        // camera needs an entry even before the first sound, because a missing one would throw
        // here.
        static string[] PlayedSounds() =>
            [.. SoundManager.Instance.GetEventInstanceDic(SoundManager.Instance.m_StageCamera!)!.Keys.Where(name => name.StartsWith("HUD/"))];

        static bool MusicPlays() => SoundManager.Instance.BPlaying(Self.Skin!.PrefabRootObj, "Play_BGM_Danger");

        // Advances the game by whole seconds in frames of a quarter second, so Wait(2) runs 8
        // frames.
        static void Wait(int seconds)
        {
            for (int i = 0; i < seconds * 4; i++)
                Headless.FrameWithServer(0.25);
        }
    });

    /// <summary>If two places are equally near, the first of them is chosen.</summary>
    [Fact]
    public void DeadPlayer_IsRevivedAtTheNearestPlace() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        // Seen from the origin, the places are 9, 5 and 5 away, so the second wins the tie with
        // the third. The empty list comes last to show that it replaces the earlier result with
        // zero instead of keeping (3, 0, 4).
        foreach (var (places, nearest) in new (position32[], Vector3)[]
        {
            ([new() { X = 9 }, new() { X = 3, Z = 4 }, new() { Z = -5 }], new Vector3(3, 0, 4)),
            ([], Vector3.Zero),
        })
        {
            UnitStage.Receive(
                ServerMessageID.ServerRequireDeadReasonRsp, new Server_Require_Dead_Reason_Rsp { MultiplayerPortalPos = { places } });
            UnitStage.Units.GetResurrectorPosNoGC(out float x, out float y, out float z);
            Assert.Equal(nearest, new Vector3(x, y, z));
        }
    });

    [Fact]
    public void Visitor_ReceivesTheDetailsOfTheHome() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var home = HomeVisitorManager.Instance;

        // The home's elf has one gift left, which another visitor receives.
        var card = new Server_Alter_List { Hostname = "Eve", Elf = true, Elftimes = 1, List = { 1, 2 } };
        // The card is sent twice to show that its unit ids are appended, giving 1, 2, 1, 2. The
        // reward for role 1 uses up the only gift, so the number falls from 1 to 0, but this
        // player may still interact.
        client.SendFromServer(
            (ServerMessageID.ServerAlterList, card),
            (ServerMessageID.ServerAlterList, card),
            (ServerMessageID.ServerHomeInfo, new Server_Home_Info { Name = "Burrow" }),
            (ServerMessageID.ServerGetVisitorList, new Server_Get_Visitor_List { Popularity = 5 }),
            (ServerMessageID.ServerGetElfRewardRsp, new Server_Get_Elf_Reward_Rsp { Roleid = 1 }),
            (ServerMessageID.ServerInstanceTeamInstanceInfoNtf,
                new Server_Instance_Team_Instance_Info_Ntf { ShowMainId = { 3 } }));
        Assert.Equal(("Eve", "Burrow", 5, 0, true),
            (home.HostName, home.HostHomeName, home.HomePopular, home.InteractiveNum, home.Interactive));
        Assert.Equal([1, 2, 1, 2], home.ResUnitObjId);
        Assert.Equal([3], GameApp.Instance.GameData.DugeonInfo.ServerDungeonInfo!.ShowMainId);

        int self = (int)Self.Data!.UserId;
        // The player's own reward ends the interaction, and the number of gifts stays at 0 instead
        // of becoming negative.
        client.SendFromServer((ServerMessageID.ServerGetElfRewardRsp, new Server_Get_Elf_Reward_Rsp { Roleid = self }));
        Assert.Equal((0, false), (home.InteractiveNum, home.Interactive));

        // Entering another room must reset the same manager object: names and unit ids are
        // emptied, and interaction is allowed again.
        client.SendFromServer((ServerMessageID.ServerEnterRoomRsp, client.RoomNamed("next")));
        client.AwaitRoom("next");
        Assert.Equal(("", "", true), (home.HostName, home.HostHomeName, home.Interactive));
        Assert.Empty(home.ResUnitObjId);
    });
}
