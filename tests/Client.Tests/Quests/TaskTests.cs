/*
 * Checks how the client's TaskManager reads quests from the tables, decides which ones to offer,
 * follows their progress and chooses the one to track. Some tests edit tables or dictionaries
 * directly, and some send a handmade server message through ClientInRoom. Others let the real
 * realm work with stored quests, which Reconnect or a PopulatedValley provides as JSON. Callbacks
 * of game events write into the shared list of received texts, so they have to be added before the
 * message that triggers them.
 */
using System.Numerics;
using System.Text.Json;
using Engine;
using PallixResource;
using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class TaskTests
{
    const int First = 2001;
    const int Second = 2002;

    /// <summary>
    /// Static, so that static callbacks can write to it. Tests that compare the whole list depend
    /// on it being empty when they begin.
    /// </summary>
    static readonly List<string> received = [];

    /// <summary>
    /// Looked up on each use, so it follows the current GameApp.Instance.
    /// </summary>
    static TaskManager Tasks => GameApp.Instance.TaskManager;

    /// <summary>
    /// Objectives may be written with Lua's numbers, strings, comments and nested tables. Fractions
    /// are cut off, so -2.5 becomes -2, and nil or a missing value becomes an empty text or 0. A
    /// cell with an invalid expression or a call yields no objective at all, whereas a blank one
    /// yields an objective with default values.
    /// </summary>
    [Fact]
    public void ObjectivesOfTasks_AreReadAsLua() => FreshClient.Run(static () =>
    {
        Headless.Start();
        // Each cell of the table contains the values of an objective: its type, its id, the required number, two more, and the id of
        // its description at position 8.
        foreach (var (cell, read) in new[]
        {
            ("1,\"wood\",-2.5", "1 wood -2   0"),
            ("1e2, nil, 0x10, '\\x41' -- comment", "100  16 A  0"),
            (" 1 , 'a' , { \"x\", 7, {} } ", "1 a 0   0"),
            (" ", "0  0   0"),
            ("1, 'a', 5, '', '', 'b', nil, 7, nil, nil", "1 a 5   7"),
            ("1, 'a', 3, note = 'x'", "1 a 3   0"),
            ("1, 'a', 1 / 0", ""),
            ("1 2", ""),
            ("{1", ""),
            ("os.exit()", ""),
        })
        {
            DBManager.Getinstance().GetResTaskList().dictTable[9000L] = new ResTask { ID = 9000, Objective = cell };
            // The constructor reads the table, so each cell needs a new manager.
            var targets = new TaskManager().TotalDict[9000].taskTargetList;
            Assert.Equal((cell, read), (cell, string.Concat(targets.Select(static target =>
                $"{target.type} {target.id} {target.para} {target.extraPara} {target.extraPara2} {target.description}"))));
        }
    });

    [Fact]
    public void MissingTableOfQuests_LeavesTheGameWithoutQuests() => FreshClient.Run(static () =>
    {
        // Must be set before the manager is created, because that is when the quests are read.
        Folders.Packaged = Folders.Persistent;
        Assert.Empty(new TaskManager().TotalDict);
    });

    [Fact]
    public void Clue_HasTheIconOfItsObject() => FreshClient.Run(static () =>
    {
        Headless.Start();
        GameApp.Instance.GameData.CurLevelData.CurPlayModel = WorldType.WorldShadowBook;
        // The first clue has no prefab. It must not be found for an empty name, and "oak" has no
        // clue, so both get an empty icon.
        var clues = DBManager.Getinstance().GetRespkc_clueList().dictTable;
        (clues[1L], clues[2L]) = (new Respkc_clue { Icon = "hint" }, new Respkc_clue { Prefab = "book", Icon = "page" });
        Assert.Equal(["page", "", ""], new[] { "book", "", "oak" }.Select(Tasks.GetTargetIcon));
    });

    /// <summary>
    /// Each condition is put alone into an otherwise empty quest, so the result depends on nothing
    /// else. The day and the finished quest 2001 are set first, because several of the conditions
    /// ask for them.
    /// </summary>
    [Fact]
    public void Quest_IsOfferedWhenItsConditionsHold() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        GameApp.Instance.GameData.CurLevelData.weatherData.DayType = day_night_type.Day;
        Tasks.CompleteDict[First] = Tasks.TotalDict[First];
        // The types of conditions: 1 for the time of day (only the first one counts), 2 always holds, 3 for finished quests,
        // 4 for prestige, 5 for the level, 6 for items.
        foreach (var (limit, holds) in new (TaskLimit, bool)[]
        {
            (new(1, "", []), true),
            (new(1, "", ["Day", "Dusk"]), true),
            (new(1, "", ["Dusk", "Day"]), false),
            (new(2, "", ["nothing"]), true),
            (new(3, "", []), true),
            (new(3, "", ["2001", "word"]), true),
            (new(3, "", ["2001", "2002"]), false),
            (new(4, "2", ["10", "20", "3"]), true),
            (new(5, "word", []), true),
            (new(5, "200", []), false),
            (new(6, "crown", []), false),
            (new(99, "", []), true),
        })
            Assert.Equal((limit, holds), (limit, Offers(limit)));

        // The last parameter for prestige defines which of the limits, 10 and 20, are included. The server sends a level below the minimum,
        // at the minimum, between the limits, and at the maximum.
        foreach (var (bounds, holds) in new[] { ("1", "nnyn"), ("2", "nyyy"), ("3", "nyyn"), ("4", "nnyy"), ("5", "yyyy") })
        {
            // Collects one letter for each level. "nyyn" for the bounds "3" means that 9 is
            // refused, 10 and 15 are accepted and 20 is refused: the lower limit is included and
            // the upper one is not.
            string seen = "";
            foreach (int level in new[] { 9, 10, 15, 20 })
            {
                client.SendFromServer((ServerMessageID.ServerPrestigeChangeNtf,
                    new Server_Prestige_Change_Ntf { Prestiges = { new Prestige_Info { Id = 2, Level = level } } }));
                seen += Offers(new(4, "2", ["10", "20", bounds])) ? 'y' : 'n';
            }
            Assert.Equal((bounds, holds), (bounds, seen));
        }

        static bool Offers(TaskLimit limit) => Tasks.IsPublish(new TaskItem { taskLimitDic = new() { [1] = limit } });
    });

    /// <summary>
    /// Calls members from Lua that scripts may use, with a quest in progress so that there is
    /// something to ask about. The texts in the list show that the trigger and both stories really
    /// had an effect.
    /// </summary>
    [Fact]
    public void Scripts_CanUseQuestsStoriesAndTriggers() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        client.SendFromServer((ServerMessageID.ServerTaskScheduleNtf,
            new Server_TaskSchedule_Ntf
            {
                Tasks = { new Task_Entry { TaskId = First, ObjectiveId = "twigs", Status = (int)TaskState.InProgress } },
            }));
        GameEvents.Trigger_Event_Enter.Add(static events => received.Add($"enters {events.Single().value}"));
        GameEvents.Story_Msg_Start_Rsp.Add(static story => received.Add($"started {story}"));
        // The first story has to be skipped before the second one starts, since a start is refused
        // while another story is running. Setting Boom fires the trigger, which reports the event
        // 2012.
        object?[] results = LuaInstance.luaEnv.Run("""
            local tasks, stories = CS.TaskManager.Instance, CS.StoryManager.Instance
            local task = tasks:GetTaskItemInTotalDict(2001)
            tasks:TaskClassification()
            tasks:RefreshTaskTypeDict()
            tasks:RefreshProgressDict()
            tasks:RemoveItemFromPublicDict(task)
            CS.GameApp.Instance.SystemLockManager:RefreshData()

            CS.GameApp.Instance.TriggerManger:LoadTriggerData()
            local trigger = CS.GameApp.Instance.TriggerManger.triggerDic[2]
            trigger.Boom = true

            local first = stories:StartStory(3102)
            CS.GameApp.Instance:DispatchEvent 'Story_Msg_Skip_Story'
            local second = stories:StartStory(3201, { 'a', 'b' })
            stories.storyData:GetStoryByID(3201):OnGameServerReconnectSuccess()
            return tasks:GetTaskTarget(task, 'twigs', '', '').para, tasks:GetTaskTarget(task, 'twigs', 'x', ''), trigger.isActive, first, second
            """, "tasks");
        // Quest 2001 needs 4 twigs, and Lua's integers arrive as long. The target with the extra
        // value 'x' doesn't exist and gives null.
        Assert.Equal([4L, null, true, true, true], results);
        Assert.Equal(["enters 2012", "started 3102", "started 3201"], received);
    });

    /// <summary>The window is redrawn after each step of a quest, and when the player takes a reward.</summary>
    [Fact]
    public void SelectedEntry_StaysSelectedWhenTheListIsRedrawn() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // The third entry has the index 2, as the index starts at zero. The event redraws the
        // list, which must not reset the selection.
        Assert.Equal(2, Convert.ToInt32(LuaInstance.luaEnv.Run("""
            local window = uiMgr:OpenWindow('TaskWnd', false)
            window.view:GetController 'kind'.SelectedPage = 'achieved'
            window:Choose('tasks', 3)
            CS.GameApp.Instance:DispatchEvent 'TaskWnd.OnTaskRefreshed'
            return window:Child 'tasks'.SelectedIndex
            """)[0]));
    });

    /// <summary>
    /// Quest 2018 has its own music. The server sends the quest again in each room, and the music
    /// has to be playing there too.
    /// </summary>
    [Fact]
    public void MusicOfAQuest_ContinuesInTheNextRoom() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        foreach (string room in new[] { "meadow", "next" })
        {
            client.SendFromServer((ServerMessageID.ServerEnterRoomRsp, client.RoomNamed(room)));
            client.AwaitRoom(room);
            UpdateQuests(TaskState.InProgress);
            Assert.True(GameApp.Instance.GameData.WorkDangerShield);
            Headless.Until(IsPlaying);
        }

        // The quest's music must also end in a dungeon, where no world music replaces it.
        GameApp.Instance.GameData.CurLevelData.CurPlayModel = WorldType.WorldRoguelikeServer;
        UpdateQuests(TaskState.Finished);
        Headless.Until(static () => !IsPlaying());

        void UpdateQuests(TaskState status) => client.SendFromServer((ServerMessageID.ServerTaskScheduleNtf,
            new Server_TaskSchedule_Ntf { Tasks = { new Task_Entry { TaskId = 2018, ObjectiveId = "twigs", Status = (int)status } } }));
    });

    /// <summary>
    /// The quest is still open on the server during two reconnects and gone at the third. The
    /// client then has to drop it and stop its music, although no message has told it about the
    /// end.
    /// </summary>
    [Fact]
    public void QuestThatEndsDuringADisconnect_IsRemoved() => FreshClient.Run(static () =>
    {
        const int WithMusic = 2018;
        using var client = new ClientInRoom();
        GameEvents.TaskModel_OnTaskAddTimer.Add(static timer => received.Add($"{timer.taskId} ends in {timer.leftTime} s"));
        foreach (var (secondsLeft, twigs) in new[] { (170, 0), (120, 4) }) // with four twigs, the quest can be handed in
        {
            // The remaining time must be announced in whole seconds: 170.9 in the stored data
            // becomes 170. Doubled braces insert values here, and single ones belong to the JSON.
            Reconnect(client, $$"""
                { "done": [2000, 2001, 2002, 2003, 2005], "open": { "2018": { "twigs": {{twigs}} } }, "left": { "2018": {{secondsLeft}}.9 } }
                """);
            Headless.Until(() => received.Contains($"{WithMusic} ends in {secondsLeft} s"));
        }
        // Without this wait, the silence at the end could also mean that the music had never
        // started.
        Headless.Until(IsPlaying);
        // The missing "open" is the point: the quest is neither active nor among the finished
        // ones.
        Reconnect(client, """{ "done": [2000, 2001, 2002, 2003, 2005] }""");
        Headless.Until(static () => !Tasks.ProgressDict.ContainsKey(WithMusic) && !IsPlaying());
    });

    /// <summary>Players must wait for some time. After a reconnect, the server sends all quests again.</summary>
    [Fact]
    public void WaitingTimeOfAQuest_DoesntStartAgainWhenItIsOver() => FreshClient.Run(static () =>
    {
        const int Time = 15;
        const int TimeLimit = 1;
        const int Waiting = 9000;
        const int Over = 9001;
        const int Limited = 9002;
        using var client = new ClientInRoom();
        // All three quests have the same objective, to wait for 60 s. They differ in the state
        // that the server reports and in the time limit of the last one.
        foreach (int id in new[] { Waiting, Over, Limited })
            Tasks.TotalDict[id] = new TaskItem { id = id, taskTargetList = { new TaskTarget(Time, "60", 0, "", "", "", "", 0, 0, "") } };
        Tasks.TotalDict[Limited].taskFailureDic[0] = new TaskFailure(TimeLimit, []);
        GameEvents.TaskModel_OnTaskAddTimer.Add(static timer => received.Add($"{timer.taskId} ends in {timer.leftTime} s"));
        client.SendFromServer((ServerMessageID.ServerTaskScheduleNtf, new Server_TaskSchedule_Ntf
        {
            Tasks =
            {
                new Task_Entry { TaskId = Over, Status = (int)TaskState.Complete },
                new Task_Entry { TaskId = Waiting, Status = (int)TaskState.InProgress },
                new Task_Entry { TaskId = Limited, Status = (int)TaskState.Complete, Countdown = 20 },
            },
        }));
        // The quest that is still waiting gets a timer of 60 s. The complete one gets none, but a
        // time limit goes on after the goals are reached, so the last quest shows the 20 s from
        // the server.
        Assert.Equal([$"{Waiting} ends in 60 s", $"{Limited} ends in 20 s"], received);
    });

    /// <summary>
    /// A choice made by the player has to survive the change of rooms, even though another quest
    /// has begun later.
    /// </summary>
    [Fact]
    public void FollowedQuest_StaysTheSameInOtherRooms() => FreshClient.Run(static () =>
    {
        const int Latest = 2003;
        const int Followed = 2012;
        using var client = new ClientInRoom();
        Reconnect(client, """{ "done": [2000, 2001, 2002], "open": { "2003": {}, "2012": {} }, "begun": { "2003": 2000000000, "2012": 10 } }""");
        // 2003 has by far the later starting time, 2000000000 against 10, so the client tracks it
        // by itself. This must have happened before the player chooses, or it could replace the
        // choice.
        Headless.Until(static () => Tasks.CurrentTaskItem?.id == Latest);
        Tasks.CurrentTaskItem = Tasks.GetTaskItemData(Followed);
        client.Player.Call("GoHome()");
        client.AwaitRoom(Realm.HomeOf(client.Role.Card.RoleId));
        // The quests are there again in the new room, so an automatic choice would have been
        // possible by now.
        Headless.Until(static () => Tasks.ProgressDict.ContainsKey(Followed));
        Assert.Equal(Followed, Tasks.CurrentTaskItem?.id);
    });

    [Fact]
    public void QuestThatLeadsHome_IsReportedAsComplete() => FreshClient.Run(static () =>
    {
        const int GoHome = 2013;
        using var client = new ClientInRoom();
        Reconnect(client, """{ "done": [2000, 2001, 2002, 2003, 2005, 2006, 2009], "open": { "2013": {} } }""");
        // Replaces the script's handler for notes by one that collects their texts. It has to be
        // in place before the player goes home, as the note may appear right after the arrival.
        LuaInstance.luaEnv.Run("notes = {} require('LoginFlow').onNote = function(text) notes[text] = true end");
        client.Player.Call("GoHome()");
        client.AwaitRoom(Realm.HomeOf(client.Role.Card.RoleId));
        // Headless.Until doesn't advance the client's time, so the condition does this itself.
        Headless.Until(static () =>
        {
            Headless.FrameWithServer(0.05);
            return Tasks.IsTaskCompleted(GoHome);
        });
        Assert.Equal(true, LuaInstance.luaEnv.Run("return notes['Quest complete: Land of your own']")[0]);
    });

    /// <summary>
    /// The player finds the old lamp before there is a quest about it. It doesn't count from afar, even if the client hangs while the player
    /// walks towards the lamp.
    /// </summary>
    [Fact]
    public void PlaceReachedEarlier_CountsForALaterQuest() => FreshClient.Run(static () =>
    {
        const int MakeTorch = 2005;
        const int FindLamp = 2011;
        const int North = 270_00;
        using var valley = new PopulatedValley(new Vector2(-55, -24), """
            "errands": { "open": { "2005": {} }, "done": [2000, 2001, 2002, 2003] },
            "belongings": { "bag": [{ "kind": "twigs", "place": 1, "count": 9 }, { "kind": "cutgrass", "place": 2, "count": 9 }] }
            """);
        bool isFound = false;
        // The message about an achievement tells when the server has counted the lamp as found.
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerFinishAchieve, _ => isFound = true);
        valley.Player.Enter();
        // In hundredths, this is the place where the player already stands, with a direction
        // towards the lamp. No further message follows for a while, as if the client hung.
        GameApp.Instance.ConnectManager.SendNetMessage(new Client_Role_Move { X = -5500, Z = -2400, Direction = North });
        long began = TestRealm.Now;
        Headless.PassTimeUntil(() => TestRealm.Now > began + 5);
        Assert.False(isFound);
        valley.WalkTo(new Vector3(-55, 0, -4));
        Headless.PassTimeUntil(() => isFound);
        // The lamp was found while the torch was still to be made, so the quest about the lamp
        // can't have begun yet.
        Assert.False(Tasks.IsTaskCompleted(MakeTorch));
        valley.WalkTo(new Vector3(-55, 0, -24));
        // Making the torch ends the open quest. The quest about the lamp follows and must end
        // without another visit, since the player is back at the start by now.
        GNetUtil.SendNetMessage(new Client_Manufacture_Req { RecipeName = "torch" }, GGameTcpConnect.Name);
        Headless.PassTimeUntil(static () => Tasks.IsTaskCompleted(FindLamp));
    });

    /// <summary>The player has been at home before the quest that leads there.</summary>
    [Fact]
    public void QuestWhoseGoalsAreReached_StillBegins() => FreshClient.Run(static () =>
    {
        const int GoHome = 2013;
        using var client = new ClientInRoom();
        int begun = 0;
        // The quest ends as soon as it begins, but the player must still be told about it, and
        // exactly once.
        GameEvents.TaskEvent_TaskAccept_Tips.Add(_ => begun++);
        Reconnect(client, """{ "done": [2000, 2001, 2002, 2003, 2005, 2006, 2009], "reached": ["home"] }""");
        Headless.Until(static () => Tasks.IsTaskCompleted(GoHome));
        Assert.Equal(1, begun);
    });

    /// <summary>An update of the game has lowered the goal below what the player has done.</summary>
    [Fact]
    public void QuestWithALoweredGoal_Ends() => FreshClient.Run(static () =>
    {
        const int MakePlanks = 2009;
        using var client = new ClientInRoom();
        // 99 planks are more than the goal. No plank is made in this test, so the stored number
        // alone must end the quest after the reconnect.
        Reconnect(client, """{ "done": [2000, 2001, 2002, 2003, 2005, 2006], "open": { "2009": { "plank": 99 } } }""");
        Headless.Until(static () => Tasks.IsTaskCompleted(MakePlanks));
    });

    /// <summary>
    /// Quest 2009 comes after 2006, so it takes over when 2006 was the followed one.
    /// </summary>
    [Fact]
    public void NextPartOfAStory_IsFollowedIfThePlayerHasFollowedTheStory() => FreshClient.Run(static () => FinishStones(2006, 2009));

    /// <summary>
    /// The player follows 2004, which has nothing to do with 2006, so the new quest 2009 must not
    /// take its place.
    /// </summary>
    [Fact]
    public void NextPartOfAnotherStory_DoesntReplaceTheFollowedQuest() => FreshClient.Run(static () => FinishStones(2004, 2004));

    /// <summary>
    /// Finishes quest 2006 by mining a boulder while the player follows the given quest, and then
    /// checks which one is followed. The stored 2 stones leave the quest just short of its end, so
    /// a single boulder is enough.
    /// </summary>
    static void FinishStones(int followed, int followedThen)
    {
        using var valley = new PopulatedValley(new Vector2(14, -0.8f), """
            "errands": {
                "open": { "2006": { "pickaxe": 1, "stone": 2 }, "2004": { "berries": 0, "mushroom": 0 } }, "begun": { "2006": 100, "2004": 200 },
                "done": [2000, 2001, 2002, 2003, 2005, 2019, 2011, 2016]
            },
            "belongings": { "worn": [{ "kind": "pickaxe", "place": 1 }] }
            """);
        valley.Player.Enter();
        // The client first tracks 2004 by itself, as it began at 200 and 2006 at 100. Choosing
        // earlier could be undone by that.
        Headless.PassTimeUntil(() => Tasks.CurrentTaskItem?.id == 2004 && valley.EntityAt("boulder", 15, -2) != 0);
        Tasks.CurrentTaskItem = Tasks.GetTaskItemData(followed);
        Assert.Equal(0, valley.DoAction(Com_Actions.Mine, valley.EntityAt("boulder", 15, -2)));
        Headless.PassTimeUntil(() => Tasks.ActiveDict.ContainsKey(2009));
        // Leaves time for a change of the followed quest that comes after the new quest itself.
        Headless.Wait(0.5);
        Assert.Equal(followedThen, Tasks.CurrentTaskItem?.id);
    }

    /// <summary>The first quests need twigs and flint, and the player has no tools yet.</summary>
    [Fact]
    public void Quests_LeadToWhatThePlayerCanPickByHand() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        // Each text names the wanted item and the thing that the player is led to. Quest 2001
        // gives the first two and 2012 the third.
        Assert.Equal(
            ["twigs sapling", "cutgrass grass", "flint flint"],
            new[] { 2001, 2012 }.SelectMany(static id => Tasks.GetTaskItemData(id)!.taskTargetList)
                .Select(static target => $"{target.id} {target.prefabTrack}"));
    });

    /// <summary>
    /// Each update adds the id of the tracked quest to a text, and the player's own choices are
    /// made between them. An update of a known quest keeps the choice, a new quest replaces it, and
    /// the end of that quest brings an earlier one back.
    /// </summary>
    [Fact]
    public void NewQuest_ReplacesTheFollowedOneUntilItEnds() => FreshClient.Run(static () =>
    {
        const int Latest = 2010;
        const int Offered = 2012;
        const int StartedByItself = 2014;
        using var client = new ClientInRoom();
        string tracked = "";
        Update(First, "twigs");
        Tasks.CurrentTaskItem = Tasks.GetTaskItemData(Offered);
        Update(First, "twigs");
        Update(Second, "axe");
        Tasks.CurrentTaskItem = Tasks.GetTaskItemData(First);
        Update(Latest, "axe");
        Update(Offered, "axe");
        // Both 2010 and 2012 have replaced 2001 since the player chose it. When 2012 ends, the
        // client returns to the player's choice and not to 2010.
        Update(Offered, "axe", TaskState.Finished);
        Tasks.CurrentTaskItem = Tasks.GetTaskItemData(Second);
        // The chosen quest itself ends here. Of 2001 and 2010, which are left, the one that began
        // later is tracked.
        Update(Second, "axe", TaskState.Finished);
        // A starting time of 0 marks a quest that doesn't ask for attention, so 2010 stays
        // tracked.
        Update(StartedByItself, "axe", begun: 0);
        Assert.Equal($" {First} {Offered} {Second} {Latest} {Offered} {First} {Latest} {Latest}", tracked);

        // The id also serves as the starting time unless another one is given, so quests with
        // higher ids count as later ones.
        void Update(int task, string objective, TaskState state = TaskState.InProgress, int? begun = null)
        {
            client.SendFromServer((ServerMessageID.ServerTaskScheduleNtf, new Server_TaskSchedule_Ntf
            {
                Tasks = { new Task_Entry { TaskId = task, ObjectiveId = objective, Status = (int)state, Begintime = begun ?? task } },
            }));
            tracked += $" {Tasks.CurrentTaskItem?.id}";
        }
    });

    [Fact]
    public void NpcAtHome_OffersAQuest() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        client.Player.Call("GoHome()");
        client.AwaitRoom(Realm.HomeOf(client.Role.Card.RoleId));
        Headless.Until(static () => GameApp.Instance.NpcManager.NpcIsExistCurrentWorld("gloombell"));
        // The offer depends on quest 2013, which isn't finished yet. This shows that the result
        // below comes from finishing it.
        Assert.Empty(Tasks.GetHomeTask("gloombell"));
        Tasks.CompleteDict[2013] = Tasks.TotalDict[2013];
        // Adding to the dictionary doesn't update the offers, so they have to be worked out again.
        Tasks.RefreshPublishDict();
        Assert.Equal([2025], Tasks.GetHomeTask("gloombell").Select(static task => task.id));
    });

    [Fact]
    public void QuestProgress_UpdatesListsAndShowsToasts() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        UpdateQuests(happensNow: false, new Task_Entry { TaskId = 2000, Status = (int)TaskState.Finished });
        GameEvents.GameMsg_ShowToast.Add(static text => received.Add(text));
        GameEvents.GetTaskGuideID.Add(static task => received.Add($"guide {task}"));
        GameEvents.TaskWnd_OnTaskRefreshed.Add(static task => received.Add($"tracked {task}"));
        var twigs = new Task_Entry { TaskId = First, ObjectiveId = "twigs", Status = (int)TaskState.InProgress, CurCount = 2 };
        UpdateQuests(happensNow: false, twigs);
        // The number 2 is sent a second time and must not cause a second toast. Only the step to 3
        // is new.
        UpdateQuests(
            happensNow: true, twigs,
            new Task_Entry { TaskId = First, ObjectiveId = "twigs", Status = (int)TaskState.InProgress, CurCount = 3 });
        Assert.Equal(["Twigs (2/4)", "tracked 2001", "Twigs (3/4)", "tracked 2001"], received);

        // A server may report the last twig before the end of the quest, and the end twice.
        received.Clear();
        twigs.CurCount = 4;
        // The end of the quest is reported without any numbers. It fills the objectives that are
        // still open, which is why the cut grass jumps to 3 of 3, and the repeated end adds
        // nothing.
        UpdateQuests(happensNow: true, twigs, new Task_Entry { TaskId = First }, new Task_Entry { TaskId = First });
        Assert.Equal(["Twigs (4/4)", "Cut grass (3/3)", "tracked 2001"], received);

        // The crown gets the name of another item.
        const int Item = 1;
        const int ItemById = 6;
        received.Clear();
        var items = DBManager.Getinstance().GetResitem_globalList();
        items.dictTable[1L] = new Resitem_global { ID = 1, Prefab = "crown", NameId = 30009001 };
        // Has to follow the change to the table, so that the item's new name is found.
        items.FormatData();
        Tasks.GetTaskItemData(First)!.toast = new TaskToast(0, 0, 0, 0, 0);
        client.SendFromServer((ServerMessageID.ServerTaskRewadNtf, new Server_TaskRewad_Ntf
        {
            TaskId = First,
            Rewards = { Reward(Item, "crown", 1), Reward(Item, "rope", 2), Reward(Item, "nothing", 3), Reward(ItemById, "107", 4) },
        }));
        UpdateQuests(
            happensNow: true, new Task_Entry { TaskId = First, Status = (int)TaskState.Finished },
            new Task_Entry { TaskId = Second, ObjectiveId = "axe", Status = (int)TaskState.InProgress });
        // Four rewards give three toasts, since there is no item called "nothing". The rope
        // appears twice, once found by its name and once by its id 107.
        Assert.Equal(["Cut grass × 1", "Rope × 2", "Rope × 4"], received.Where(static text => text.Contains(" × ")));
        Assert.Equal([$"guide {First}", $"guide {Second}"], received.Where(static text => text.StartsWith("guide")));
        Assert.True(Tasks.IsTaskCompleted(First));
        Assert.Equal(Second, Assert.Single(Tasks.ProgressDict).Key);

        // The tracked quest stays the same after new tables were loaded.
        GameEvents.GameDataConfigRefreshed.Raise();
        // Compares the objects and not just their ids. An outdated object from the old tables
        // would have the same id but would no longer get the progress.
        Assert.Same(Tasks.ActiveDict[Second], Tasks.CurrentTaskItem);
        Assert.Same(Tasks.ActiveDict[Second], Tasks.ProgressDict[Second]);

        // After a failed change of worlds, the player keeps the quests.
        client.SendFromServer((ServerMessageID.ServerChangeWorld, new Server_Change_World { ErrCode = 1 }));
        Assert.Equal(Second, Assert.Single(Tasks.ActiveDict).Key);

        static Task_Rewad Reward(int type, string id, int count) => new() { Type = type, Id = id, Count = count };

        // If happensNow is false, the server repeats earlier changes, as after a login.
        void UpdateQuests(bool happensNow, params Task_Entry[] tasks) => client.SendFromServer((ServerMessageID.ServerTaskScheduleNtf,
            new Server_TaskSchedule_Ntf { IsAccept = happensNow ? 1 : 0, Tasks = { tasks } }));
    });

    /// <summary>Whether the music of quest 2018 is playing.</summary>
    static bool IsPlaying() => SoundManager.Instance.BPlaying(SoundManager.Instance.m_StageCamera, "new_QZ/BGM/box_jig");

    /// <param name="quests">The player's quests on the server while the client is disconnected, as JSON.</param>
    static void Reconnect(ClientInRoom client, string quests)
    {
        // Drops the connections to all game servers and to the lobby, so that the client has to
        // log in again from the beginning.
        foreach (var peer in client.Realm.Games.Append<MessageServer>(client.Realm.Lobby).SelectMany(static server => server.Peers))
            peer.Drop();
        // The stored quests are replaced after the client has noticed the loss, so it can't learn
        // about them through the old connection.
        client.Player.Await("reconnecting");
        // Replaces the whole entry, so whatever the JSON leaves out is gone for the player,
        // including quests that were open before.
        client.Role.Parts["errands"] = JsonSerializer.Deserialize<JsonElement>(quests);
        client.Player.Await("room");
    }
}
