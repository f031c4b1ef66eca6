/*
 * Covers the lessons for beginners, the unlocking of features, and the trigger areas that start or
 * finish quests. The tests typically subscribe to an event, send a quest as the server would, let
 * time pass and compare the ids of the steps or features raised. StartLesson does the first part
 * for the lesson about the main window. Where Lua windows depend on timers, tests update LuaTimers
 * themselves, because only drawn frames do so. Two tests use the smaller UnitStage in place of a
 * client in a room.
 */
using System.Numerics;
using Engine.Display;
using Engine.Ui;
using PallixResource;
using Tovrin;

namespace Game.Tests;

public sealed class GuideTests
{
    static GameApp Game => GameApp.Instance;

    [Fact]
    public void FinishedLesson_IsNotRepeated() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var steps = new List<int>();
        // Subscribed before the quest is sent, or the first step would be missed.
        GameEvents.BGuide_Msg_UI_DoStepAction.Add(step => steps.Add(step.Id));
        // Drops what was sent on entering the room, so that the reports counted below belong to
        // this lesson.
        client.SentMessages.Clear();

        // A new quest starts a lesson of two steps: 7 and 3.
        Tasks(new Task_Entry { TaskId = 2003, ObjectiveId = "log", Status = (int)TaskState.InProgress });
        Headless.Wait(1.5);
        // The second step must not come by itself. It waits until the first is reported as
        // completed.
        Assert.Equal([7], steps);
        Game.DispatchEvent(GameMessage.BGuide_Msg_CompeleteStepAction, 7L);
        Headless.Wait(3);
        Assert.Equal([7, 3], steps);
        // Showing the last step doesn't end the lesson; only its completion does.
        Assert.True(Game.BeginnerGuideManager.IsBGuideIng);
        Game.DispatchEvent(GameMessage.BGuide_Msg_CompeleteStepAction, 3L);
        Headless.Wait(0.2);
        Assert.False(Game.BeginnerGuideManager.IsBGuideIng);
        // The client reports the start (1) and the end (2) of each step.
        Headless.Until(() => client.SentMessages.Requests(ClientMessageID.ClientGuideQlogReq, Client_Guide_Qlog_Req.Parser).Length == 4);
        // A step is reported as ended before the next one is reported as started.
        Assert.Equal(["1 7", "2 7", "1 3", "2 3"],
            client.SentMessages.Requests(ClientMessageID.ClientGuideQlogReq, Client_Guide_Qlog_Req.Parser)
            .Select(step => $"{step.IGuideType} {step.SecondGuideID}"));

        // The lesson isn't repeated in another room.
        client.SendFromServer((ServerMessageID.ServerEnterRoomRsp, client.RoomNamed("again")));
        client.AwaitRoom("again");
        Tasks(new Task_Entry { TaskId = 2003, ObjectiveId = "log", Status = (int)TaskState.InProgress });
        // Twice the time in which the lesson started at first, so a repetition would have shown
        // up.
        Headless.Wait(3);
        Assert.Equal([7, 3], steps);

        // Sends the quest the way the server announces a change in its state.
        void Tasks(Task_Entry task) =>
            client.SendFromServer((ServerMessageID.ServerTaskScheduleNtf, new Server_TaskSchedule_Ntf { Tasks = { task } }));
    });

    [Fact]
    public void LessonInterruptedByARoomChange_StartsAgain() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        // The lesson's first step explains a part of this window, so the window must be open.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        var steps = new List<int>();
        GameEvents.BGuide_Msg_UI_DoStepAction.Add(step => steps.Add(step.Id));
        var finished = new List<int>();
        // Collects completed steps, to tell an interrupted explanation from one that was read.
        GameEvents.BGuide_Msg_CompeleteStepAction.Add(finished.Add);
        StartLesson(client);
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('MainWnd', true)"); // as on the way to another room
        Headless.Wait(0.2);
        // Closing the window removes the explanation, but that must not count as completing the
        // step, or the lesson wouldn't start again.
        Assert.Empty(finished);
        client.SendFromServer((ServerMessageID.ServerEnterRoomRsp, client.RoomNamed("next")));
        client.AwaitRoom("next");
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        StartLesson(client);
        // Step 7 was shown in both rooms, so the interrupted lesson began again from its first
        // step.
        Assert.Equal([7, 7], steps);
    });

    /// <summary>Players go on playing while they read: keys and clicks mean the game.</summary>
    [Fact]
    public void Explanation_DisappearsWhenPlayersHaveReadIt() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        var finished = new List<int>();
        GameEvents.BGuide_Msg_CompeleteStepAction.Add(finished.Add);
        StartLesson(client);
        Headless.Wait(3);
        // The key belongs to the game, so it must not close the explanation early.
        WindowTests.Press(Key.Space);
        Headless.Wait(0.1);
        Assert.Empty(finished);
        Headless.Wait(5);
        // Roughly eight seconds after StartLesson returned, the step has completed by itself, and
        // only once.
        Assert.Equal([7], finished);
    });

    [Fact]
    public void ReturningPlayer_GetsTheNextLesson() => FreshClient.Run(static () =>
    {
        // The settings contain the finished lessons 1, 2 and 3, as protobuf.
        using var valley = new PopulatedValley(roleParts: """
            "errands": { "open": { "2003": { "log": 0 }, "2013": { "home": 0 } }, "done": [2000, 2001, 2002, 2005, 2006, 2009] },
            "settings": { "guideNodeSchedule": "CgYQARoCAgM=" }
            """);
        // The listener must exist before the player enters, since the lesson follows from the
        // stored quests and not from a message that the test sends.
        var steps = new List<int>();
        GameEvents.BGuide_Msg_UI_DoStepAction.Add(step => steps.Add(step.Id));
        valley.Player.Enter();
        Headless.PassTimeUntil(() => steps.Count > 0);
        // Step 7, with which quest 2003 begins in the other tests, must not come first here,
        // because the settings say that its lesson is finished.
        Assert.Equal([5], steps);
    });

    [Fact]
    public void PlayerWhoHasOpenedTheBag_NeedsNoIntroduction() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        // The bag is opened before its feature is introduced, which is what makes the introduction
        // needless.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false) uiMgr:OpenWindow('BagWnd', false)");
        // The timers must run while the bag is still open, or the client wouldn't notice that it
        // was opened.
        for (int i = 0; i < 2; i++)
        {
            Headless.Frame(0.3);
            LuaTimers.inst.Update(); // only drawn frames do this
        }
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('BagWnd', true)");
        var introduced = new List<int>();
        GameEvents.System_unLock_Module_Step_End.Add(introduced.Add);
        // Quest 2001 unlocks the bag, as in the test of unlocked features.
        client.SendFromServer((ServerMessageID.ServerTaskScheduleNtf, new Server_TaskSchedule_Ntf
        {
            Tasks = { new Task_Entry { TaskId = 2001, ObjectiveId = "twigs", Status = (int)TaskState.InProgress } },
        }));
        Headless.Wait(2);
        // The introduction of feature 1 is reported as ended although the test has neither pressed
        // a key nor completed a step.
        Assert.Equal([1], introduced);
    });

    /// <summary>The player has left the game after the first story, or during it.</summary>
    [Fact]
    public void FirstLesson_DoesNotNeedTheStoryAgain() => FreshClient.Run(static () =>
    {
        // Only the first quest is open, and the role has no settings about finished lessons. The
        // test starts no story either, so the lesson must follow from the quest alone.
        using var valley = new PopulatedValley(roleParts: """ "errands": { "open": { "2000": {} } } """);
        var steps = new List<int>();
        GameEvents.BGuide_Msg_UI_DoStepAction.Add(step => steps.Add(step.Id));
        valley.Player.Enter();
        Headless.PassTimeUntil(() => steps.Count > 0);
        Assert.Equal([1], steps);
    });

    [Fact]
    public void UnlockedFeature_StaysUnlocked() => FreshClient.Run(static () =>
    {
        // The number by which the events and the client's lock manager know this feature.
        const int Bag = 1;
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        var features = Game.SystemLockManager;
        var received = new List<string>();
        GameEvents.System_unLock_Module_Step_Guide.Add(id => received.Add($"shown {id}"));
        GameEvents.System_unLock_Module_Step_End.Add(id => received.Add($"open {id}"));
        Assert.False(features.GetUnLockState(Bag));
        Assert.True(features.GetUnLockState(999)); // There is no such feature.

        // Some features are limited to certain types of worlds. An invalid list allows all of them.
        Assert.Equal([true, true, false], new[] { "", "x", "-1" }.Select(worlds =>
            new SystemLockModule(new Resunlockcontrol { WorldType = worlds }).CheckUnLock(features)));
        // The bag is unlocked by this quest becoming active.
        client.SendFromServer((ServerMessageID.ServerTaskScheduleNtf,
            new Server_TaskSchedule_Ntf
            {
                Tasks = { new Task_Entry { TaskId = 2001, ObjectiveId = "twigs", Status = (int)TaskState.InProgress } },
            }));
        Headless.Wait(2);
        // The feature counts as unlocked while its introduction is still showing; "open 1" comes
        // only later.
        Assert.True(features.GetUnLockState(Bag));

        // Escape ends the lesson, but not while the main window is hidden.
        foreach (string change in new[] { "HideWndsExcept", "ResumeWnds" })
        {
            // Runs before each key press. In the second round it proves that Escape did nothing
            // while the main window was hidden.
            Assert.Equal(["shown 1"], received);
            // The two rounds call the Lua methods that hide and restore the windows; a Lua call
            // with one literal string needs no parentheses.
            LuaInstance.luaEnv.Run($"uiMgr:{change} 'TalkerWnd'");
            Headless.Wait(0.6);
            WindowTests.Press(Key.Escape);
            Headless.Wait(0.1);
        }
        Assert.Equal(["shown 1", "open 1"], received);
        // The key press that ended the lesson must not also open the settings.
        Assert.False(Game.FairyManager.uiMgr!.IsWndShowing("SettingWnd"));

        // After the next login, the feature is still unlocked, and isn't shown again.
        Headless.Until(() => client.SentMessages.Requests(ClientMessageID.ClientSettingUpdate, Client_Setting_Update.Parser).Any(
            static update => update.Infos.Any(static info => info.Key == SettingType.ModuleUnLock)));
        // Returns the client's own last update to it, as the server does after a login.
        client.SendFromServer((ServerMessageID.ServerSettingNtf, new Server_Setting_Ntf
        {
            Infos = { client.SentMessages.Requests(ClientMessageID.ClientSettingUpdate, Client_Setting_Update.Parser)[^1].Infos },
        }));
        Assert.True(features.GetUnLockState(Bag));
        Headless.Wait(2);
        // Both entries are from the first introduction. Restoring the settings adds none.
        Assert.Equal(2, received.Count);
        client.SendFromServer((ServerMessageID.ServerSettingNtf, new Server_Setting_Ntf()));
        // Settings without the entry lock the feature again, so the state follows the server's
        // settings and not what the client remembers.
        Assert.False(features.GetUnLockState(Bag));
    });

    [Fact]
    public void TriggerAreas_RequestTheirQuests() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var player = Game.UnitManager.Self!.Skin!;
        // Requests sent while entering the room would otherwise count as requests for quests.
        client.SentMessages.Clear();

        // The quest about the old lamp (area 1) isn't active yet. The quest at the shore starts when the player enters its area (2).
        foreach (var position in new Vector3[] { new(-55, 0, -4), new(2, 0, -8), new(2, 0, -8), new(20, 0, 20), new(2, 0, -8) })
        {
            // The position inside the second area occurs three times: the player enters, stays,
            // leaves for (20, 0, 20) and enters again.
            player.Position = position;
            Headless.Wait(0.1);
        }
        // More than one request means that entering again asks again.
        Headless.Until(() => Requests().Length > 1);
        // The first position lies in area 1, so a request for its inactive quest would fail here.
        Assert.All(Requests(), static request => Assert.Equal(
            (2, (int)Trigger.TEventTypeE.ReceiveTask, 2012), (request.Number, request.Ret, request.Taskid)));

        // The player has to be outside before the quest becomes active, so that the move below is
        // a real entry into area 1.
        player.Position = new Vector3(20, 0, 20);
        client.SendFromServer((ServerMessageID.ServerTaskScheduleNtf,
            new Server_TaskSchedule_Ntf
            {
                Tasks = { new Task_Entry { TaskId = 2011, ObjectiveId = "oldlamp", Status = (int)TaskState.InProgress } },
            }));
        Headless.Wait(1.2);
        player.Position = new Vector3(-55, 0, -4);
        // With the quest active, area 1 submits it, whereas area 2 asked to receive one.
        Headless.Until(() => Requests().Any(static request =>
            (request.Number, request.Ret, request.Taskid) == (1, (int)Trigger.TEventTypeE.SubmitTask, 2011)));

        // The server can also send areas, which replace earlier ones. The client first reports that the player has left those, even if
        // there were none. The player stands in the first area, but not in the second.
        var received = new List<bool>();
        // Each entry is true when the player enters an area from the server and false when they
        // leave it.
        GameEvents.LevelMsg_EnterTriggerDynamic.Add(received.Add);
        // At (-55, 0, -4) the player is about 55 from the origin. The condition itself lets time
        // pass until the server has moved them within 30.
        Headless.Until(() => player.Position.Length() < 30 || Advance());
        foreach (int away in new[] { 0, 50 })
        {
            // The first area lies at the player's position and the second 50 further along X. The
            // casts drop fractions, since areas have whole coordinates.
            var position = new Trigger_Position { X = (int)player.Position.X + away, Z = (int)player.Position.Z };
            client.SendFromServer((ServerMessageID.ServerTriggerPositionNtf, new Server_Trigger_Position_Ntf { Position = { position } }));
            Headless.Wait(0.1);
        }
        // The first false precedes any area. Then the player enters the first area and leaves it
        // when the second replaces it, which raises nothing more.
        Assert.Equal([false, true, false], received);

        // The player has jumped too far. The server needs some time to move them back.
        static bool Advance()
        {
            // The false result leaves the decision to the next check of the distance.
            Headless.Wait(0.1);
            return false;
        }

        // Parses the sent messages anew at each call, so waiting conditions see requests that
        // arrive meanwhile.
        Client_TaskArea_Req[] Requests() => client.SentMessages.Requests(ClientMessageID.ClientTaskAreaReq, Client_TaskArea_Req.Parser);
    });

    /// <summary>Clicks are blocked until the next step, but not forever.</summary>
    [Fact]
    public void CameraLesson_BlocksClicksForAWhile() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        const uint Stranger = 77;
        client.SendFromServer(client.Appearing(Stranger));
        // The camera needs a unit to look at, so the step must not start before the stranger is
        // loaded.
        Headless.Until(static () => Game.UnitManager.GetUnitByObjId(Stranger) is { BLoadSkinComplete: true });
        // The camera finds its target by the name of the prefab, not by the unit's id.
        var row = new ResGuideAction { CameraMoveTo = Game.UnitManager.GetUnitByObjId(Stranger)!.Data!.Prefab, CameraStaytime = 1 };
        int ended = 0;
        GameEvents.BGuide_Msg_CompeleteStepAction.Add(_ => ended++);
        GameEvents.BGuide_Msg_Camera_DoStepAction.Raise(new BGuideStepCamera(row, null!));
        // The target is set during the raise itself, without a frame in between.
        Assert.NotNull(Game.GameData.CurLevelData.CameraNewTarget);
        // Leaves ample time beyond the stay of one second for the camera to finish.
        Headless.Wait(5.5);
        // The step has ended exactly once and has cleared both the target and its position, so the
        // camera isn't left on the stranger.
        Assert.Equal((1, null, Vector3.Zero), (ended, Game.GameData.CurLevelData.CameraNewTarget, Game.GameData.CurLevelData.NewTargetPos));
        // The lock outlives the step, because it is meant to last until the next one. No next step
        // comes in this test.
        Assert.True(Game.FairyManager.uiMgr!.IsWndShowing("LockWnd"));
        // The lock window closes through a Lua timer, so each round updates the timers by hand
        // after a frame.
        Headless.Until(static () =>
        {
            Headless.Frame(0.5);
            LuaTimers.inst.Update();
            return !Game.FairyManager.uiMgr!.IsWndShowing("LockWnd");
        });
    });

    [Fact]
    public void CameraLesson_EndsWithThePlayersUnit() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        // This unit serves as both the player's own unit and the camera's target.
        UnitStage.Create(new Common_Creature { UserObjId = 7, Prefab = "dockhare", Prop = new() { ObjId = 7 } });
        int ended = 0;
        GameEvents.BGuide_Msg_CompeleteStepAction.Add(_ => ended++);
        GameEvents.BGuide_Msg_Camera_DoStepAction.Raise(
            new BGuideStepCamera(new ResGuideAction { CameraMoveTo = "dockhare", CameraStaytime = 1 }, null!));
        // Half of the stay of one second, so the step must still be running.
        Headless.Wait(0.5);
        Assert.Equal(0, ended);
        // Destroying the unit takes the target away in the middle of the step.
        UnitStage.Units.DestroyImmediately(UnitStage.Units.Self);
        Headless.Wait(0.1);
        // Only 0.6 seconds have passed, so the step ended because of the lost unit and not because
        // its time was up.
        Assert.Equal(1, ended);
    });

    [Fact]
    public void AreaAroundAPrefab_FollowsItsLatestUnit() => FreshClient.Run(static () =>
    {
        const uint First = 4242;
        using var client = new ClientInRoom();
        // Two units appear, and the one with the higher id, 4243, comes later.
        client.SendFromServer(client.Appearing(First), client.Appearing(First + 1));
        Headless.Until(static () => Game.UnitManager.GetUnitByObjId(First + 1) is { BLoadSkinComplete: true });
        var (first, latest) = (Game.UnitManager.GetUnitByObjId(First)!, Game.UnitManager.GetUnitByObjId(First + 1)!);
        // Keeps the earlier unit away from the positions used below, so that the two candidates
        // for the centre can be told apart.
        first.Skin!.Position = new Vector3(10, 0, 10);
        const int AroundAUnit = 2;
        const int Circle = 2;
        var trigger = new Trigger(new Restrigger
        {
            Point = AroundAUnit, AreaPoint = latest.Data!.Prefab, Shape = Circle, AreaRange = "200",
            EnterEvent = "ReceiveTask,2012", Prefab = "\"player\"",
        });
        // Makes the trigger active; the detection below relies on it.
        trigger.OnTaskRefresh();
        // The later unit moves between the rounds, so a centre that was stored once would fail in
        // the second round.
        foreach (var position in new Vector3[] { new(-10, 0, 0), new(20, 0, 5) })
        {
            latest.Skin!.Position = position;
            // The player stands first at the earlier unit and then at the later one. They are
            // about 22 apart in the first round and 11 in the second, both beyond the circle.
            foreach (var playerPosition in new[] { first.Skin.Position, position })
            {
                Game.UnitManager.Self!.Skin!.Position = playerPosition;
                trigger.DetectionOnUpdate();
                // Detection and Boom must agree: true only beside the later unit. In the second
                // round, Boom also has to fall back to false after it was true.
                Assert.Equal((playerPosition == position, playerPosition == position), (trigger.Detection(playerPosition), trigger.Boom));
            }
        }
    });

    /// <summary>A trigger without units fires as soon as it is active. One whose units have no numbers never does.</summary>
    [Fact]
    public void TriggerForUnits_NeedsTheirNumbers() => FreshClient.Run(static () =>
    {
        // There are no hares or owls on this stage, so a trigger that demands one can't fire.
        UnitStage.Start();
        (string Prefab, string Num, bool Fires)[] cases =
        [
            ("", "", true), ("", "1", true), ("\"hare\"", "0", true),
            ("\"hare\"", "1", false), ("\"hare\"", "", false), ("\"hare\",\"owl\"", "0", false),
        ];
        // "0" demands no hare, so that trigger fires. An empty number isn't read as 0, and with
        // two prefabs the single "0" leaves the owl without a number, so neither fires.
        foreach (var (prefab, num, fires) in cases)
        {
            var trigger = new Trigger(new Restrigger { EnterEvent = "ReceiveTask,2012", Prefab = prefab, Num = num });
            trigger.OnTaskRefresh();
            // One check is enough: a trigger that may fire does so at its first check after
            // becoming active.
            trigger.DetectionOnSecond();
            // The case's own values are in both tuples only to name it when the comparison fails.
            Assert.Equal((prefab, num, fires), (prefab, num, trigger.Boom));
        }
    });

    /// <summary>Its first step explains a part of the main window.</summary>
    static void StartLesson(ClientInRoom client)
    {
        // Quest 2003 starts the lesson whose first step is 7.
        client.SendFromServer((ServerMessageID.ServerTaskScheduleNtf, new Server_TaskSchedule_Ntf
        {
            Tasks = { new Task_Entry { TaskId = 2003, ObjectiveId = "log", Status = (int)TaskState.InProgress } },
        }));
        Headless.Wait(1.5);
        // Stops the test here if no explanation has appeared. Callers must have opened the main
        // window first.
        Assert.NotNull(GRoot.Instance.GetChild("Explanation"));
    }
}
