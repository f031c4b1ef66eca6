/*
 * Plays the events that follow finished quests, the queued windows and the story combos in a
 * client that is in a room. FinishQuest puts a quest with rewards into the client's table and
 * reports it as finished; listeners then note what happens in the shared list, which Await and the
 * assertions read. Many events hold up the queue until the test ends them, for instance by closing
 * a window, so the order of the calls in a test matters. Until drives both the frames and the Lua
 * timers.
 */
using Engine.Ui;
using PallixResource;
using Tovrin;

namespace Game.Tests;

/// <summary>Events of quests, and story combos.</summary>
public sealed class FollowUpTests
{
    /// <summary>
    /// FinishQuest registers a quest under this id, so the rewards come from the test and not from
    /// the tables.
    /// </summary>
    const int QuestId = 9000;
    const int Lantern = 134;

    // The types of rewards in the tables: items, and the events that TaskEvent lists.
    const int Item = 1;
    const int Story = 101;
    const int OpenWindow = 103;
    const int Exit = 104;
    const int ItemTips = 107;
    const int Chapter = 110;
    const int AcceptTips = 111;
    const int CompleteTips = 112;
    const int Video = 113;
    const int Unlock = 114;

    /// <summary>
    /// Being static, the list can be filled by static lambdas, which can't capture locals. Tests
    /// clear it between phases, because Await would otherwise find older entries.
    /// </summary>
    static readonly List<string> received = [];

    static GameApp Game => GameApp.Instance;

    [Fact]
    public void EventsOfAQuest_HappenInOrder() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        Listen();

        // The client skips invalid events, and items, which the server gives. The 1 of "TaskWnd" is a delay in seconds.
        FinishQuest(client,
            new TaskReward(Item, "rope", 1, 0), new TaskReward(Story, "nonsense", 0, 0), new TaskReward(Chapter, "1", 0, 0),
            new TaskReward(AcceptTips, "2001", 0, 0), new TaskReward(OpenWindow, "TaskWnd", 1, 0), new TaskReward(Story, "3001", 0, 0),
            new TaskReward(Video, "home", 0, 0), new TaskReward(ItemTips, "134", 1, 0), new TaskReward(Unlock, "2", 0, 0),
            new TaskReward(CompleteTips, "2001", 0, 0));
        // The item and the invalid story leave no trace, and the chapter doesn't hold up the
        // queue. The message about the new quest does, so nothing after it has happened yet.
        Assert.Equal(["chapter 1", "new 2001"], received);

        // The message about the new quest is shown for two seconds.
        Headless.Wait(1.8);
        Assert.Equal(2, received.Count);
        // 2.2 seconds have passed now. The message is over, but the window's own delay of one
        // second has only just begun; it ends at about 3 seconds, before the next check at 3.2.
        Headless.Wait(0.4);
        Assert.False(IsShowing("TaskWnd"));
        Headless.Wait(1);
        Assert.True(IsShowing("TaskWnd"));
        Await("story 3001");
        // The story holds up the queue until it ends, so the test skips it to let the film begin.
        GameEvents.Story_Msg_Skip_Story_Req.Raise();
        Await("film home");
        Assert.True(IsShowing("PlayCGWnd"));
        // The end of the film is reported with a path, whereas the listener got the bare name
        // "home".
        GameEvents.GameMsgPlayCGEnd.Raise("films/home");
        Await("gift 134");
        Headless.Wait(0.2);
        Assert.True(IsShowing("GetItemWnd"));
        // The next event waits until this window is gone.
        Game.FairyManager.uiMgr!.CloseWindow("GetItemWnd", dispose: true, withAnim: false);
        Await("feature 2");
        // The queue goes on when the introduction of the same feature, 2, is reported as ended.
        GameEvents.System_unLock_Module_Step_Guide_End.Raise(2);
        Await("done 2001");

        // After a change of worlds, the events continue. A window that can't be opened doesn't stop them.
        received.Clear();
        FinishQuest(client,
            new TaskReward(OpenWindow, "NoSuchWnd", 1, 0), new TaskReward(Video, "home", 0, 0), new TaskReward(AcceptTips, "2002", 0, 0));
        Await("film home");
        client.SendFromServer((ServerMessageID.ServerChangeWorld, new Server_Change_World()));
        // The film was never reported as ended, and still nothing follows it here: the remaining
        // event waits for the next room.
        Assert.Single(received);
        client.SendFromServer((ServerMessageID.ServerEnterRoomRsp, client.RoomNamed("next")));
        client.AwaitRoom("next");
        Await("new 2002");

        // Must run before the first quest is finished, since events raised earlier would be
        // missed. The first word of an entry tells which event it came from.
        static void Listen()
        {
            GameEvents.TaskEvent_ChapterSettlement.Add(static chapter => received.Add($"chapter {chapter}"));
            GameEvents.TaskEvent_TaskAccept_Tips.Add(static tips => received.Add($"new {tips.id}"));
            GameEvents.TaskEvent_TaskComplete_Tips.Add(static tips => received.Add($"done {tips.id}"));
            GameEvents.Story_Msg_Start_Rsp.Add(static story => received.Add($"story {story}"));
            GameEvents.TaskEvent_PlayCG.Add(static film => received.Add($"film {film}"));
            GameEvents.System_unLock_Module_Step_Guide.Add(static feature => received.Add($"feature {feature}"));
            // This event carries a dictionary of items and amounts. Single throws unless there is
            // exactly one item, as with the lantern in this test.
            Game.AddEventListener(GameMessage.GameMsg_GetReward, static e => received.Add($"gift {((Dictionary<int, int>)e.Data!).Keys.Single()}"));
        }

        static bool IsShowing(string window) => Game.FairyManager.uiMgr!.IsWndShowing(window);
    });

    /// <summary>Some windows close automatically, others when the player clicks.</summary>
    [Fact]
    public void QueuedWindow_IsFollowedByTheNext() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var items = new Dictionary<int, int> { [Lantern] = 1 };
        // Run returns an array of the script's results; the first is the Lua table that the
        // notification windows get as their content.
        object? content = LuaInstance.luaEnv.Run("return { title = 'Ann', note = 'was here' }", "content")[0];
        (string Kind, string Window, string? Button, string? Title, object?[] Arguments)[] cases =
        [
            (EventQueueName.EventNodeFirstGetItem, "FirstGetItemWnd", null, "Lantern", [Lantern, "lantern", "lantern", "Lantern"]),
            (EventQueueName.EventNodeGuideWnd, "GuideWnd", null, null, ["cellar"]),
            (EventQueueName.EventNodeOpenActivityWnd, "SignInActivityWnd", "take", null, []),
            .. new[] { "reward", "shop", "common", "unknown" }.Select(type =>
                (EventQueueName.EventNodeGetItemTips, "GetItemWnd", (string?)null, (string?)null, new object?[] { type, items })),
            .. new[] { "rich", "shop", "achivement", "talent", "visitor", "unLock" }.Select(type =>
                (EventQueueName.EventNodeNotificationWnd, "MessageNotificationWnd", (string?)null, (string?)"Ann", new[] { type, content })),
        ];
        // A null title isn't checked, and a null button means that the window must close without a
        // click.
        foreach (var (kind, name, button, title, arguments) in cases)
        {
            Game.EventManager.DispatchQueueEvent(kind, arguments);
            Until(() => Game.FairyManager.uiMgr!.IsWndShowing(name));
            var window = ((Window)GRoot.Instance.GetChild(name)!).ContentPane!;
            // The kind is part of both tuples only so that a failure names the case.
            if (title != null)
                Assert.Equal((kind, title), (kind, window.GetChild("title")!.Text));
            if (button != null)
                ((GButton)window.GetChild(button)!).FireClick();
            // Several cases share a window, so the next one must not start while the old window is
            // still showing.
            Until(() => !Game.FairyManager.uiMgr!.IsWndShowing(name));
        }
        GameEvents.GameMsg_ShowToast.Add(static text => received.Add(text));
        LuaInstance.luaEnv.Run("require 'Home'", "home");
        Game.EventManager.DispatchQueueEvent(EventQueueName.EventNodeHomeLeveUp);
        // The toast is queued last. Its arrival proves that the event before it doesn't block the
        // queue.
        Game.EventManager.DispatchQueueEvent(EventQueueName.EventNodeShowToast, "over");
        Await("over");
        // The click on "take" in the sign-in window must have sent one request, and nothing else
        // may have sent another.
        Assert.Single(client.SentMessages.Requests(ClientMessageID.ClientActivitySignInReq, Client_Activity_SignIn_Req.Parser));
    });

    [Fact]
    public void ExitEventOfAQuest_LeavesTheWorld() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();

        // The player leaves before the delay is over, and stays in the next room.
        FinishQuest(client, new TaskReward(Exit, "", 1, 0));
        client.SendFromServer((ServerMessageID.ServerEnterRoomRsp, client.RoomNamed("next")));
        client.AwaitRoom("next");
        // This outlasts the delay of one second. The exit belonged to the room that the player has
        // left, so it must not take them out of the new one.
        Headless.Wait(1.5);
        Assert.Equal("room", client.Player.Stage);

        // In a personal world, the exit leads to another room, here "meadow", instead of out of
        // the game.
        Game.GameData.CurLevelData.CurPlayModel = WorldType.WorldPersonal;
        FinishQuest(client, new TaskReward(Exit, "", 0, 0));
        // The pattern demands a single request, so it also shows that the cancelled exit above
        // sent none.
        Until(() => client.SentMessages.Requests(ClientMessageID.ClientChangeWorldReq, Client_Change_World_Req.Parser) is [{ Roomid: "meadow" }]);
        client.AwaitRoom("meadow");
        // In a common world, the same event takes the player back to the choice of roles.
        Game.GameData.CurLevelData.CurPlayModel = WorldType.WorldCommon;
        FinishQuest(client, new TaskReward(Exit, "", 1, 0));

        // In dungeons, the id of the room changes within a level.
        Game.GameData.CurLevelData.CurRoomID = "next floor";
        // Unlike the change of rooms above, a new room id alone must not cancel the exit while its
        // delay runs.
        Headless.Wait(1.5);
        client.Player.Await("roles");
    });

    [Fact]
    public void StoryCombo_RepeatsUntilItIsEnded() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var tables = DBManager.Getinstance();
        const int ShakeCamera = 11;
        const string Seconds = "1";
        // The stories differ only in their ids, so what the listener notes is purely the order in
        // which they are started.
        foreach (int story in new[] { 10, 20, 30, 40, 50 })
            tables.GetResStoryList().dictTable[(long)story] = new ResStory { ID = story, Type = ShakeCamera, Param1 = Seconds };

        // The second combo ends when the player gets the quest 2001. The story of the third one doesn't exist.
        Combo(1, start: 10, "20,30,x,0,40", end: 50);
        // Without a start story, this combo begins directly with its list, at 30.
        Combo(2, start: 0, "20,30", end: 50, until: "1,1,2001");
        Combo(3, start: 0, "77", end: 0);
        GameEvents.Story_Msg_Start_Rsp.Add(static story => received.Add($"{story}"));

        // After its start story, a combo continues with the second story of its list. It repeats the list, and no other combo can start.
        Game.StoryManager.StartComboStory(1, static () => received.Add("over"));
        // Combo 1 is running, so this call has no effect and its callback is dropped.
        Game.StoryManager.StartComboStory(2, static () => received.Add("never"));
        Until(static () => received.Count == 5);
        // "x" and 0 are skipped, which leaves 20, 30 and 40. After the start story 10, the combo
        // enters at the second entry, 30, goes on to 40 and wraps around to 20.
        Assert.Equal(["10", "30", "40", "20", "30"], received);
        // Ending a combo that isn't running changes nothing. Only the next call leads to the end
        // story 50 and then to the callback.
        Game.StoryManager.EndComboStory(2);
        Game.StoryManager.EndComboStory(1);
        Await("over");
        Assert.Equal(["50", "over"], received[5..]);

        // A combo waits for another story, and ends at once when its condition holds.
        received.Clear();
        Assert.True(Game.StoryManager.StartStory(40, null));
        Game.StoryManager.StartComboStory(2, static () => received.Add("over"));
        // Story 40 was started directly, so the second entry is the combo's 30, which had to wait
        // for it.
        Until(static () => received.Count == 2);
        client.SendFromServer((ServerMessageID.ServerTaskScheduleNtf,
            new Server_TaskSchedule_Ntf
            {
                Tasks = { new Task_Entry { TaskId = 2001, ObjectiveId = "twigs", Status = (int)TaskState.InProgress } },
            }));
        Await("over");
        // The end story 50 is missing here: a combo that ends through its condition goes straight
        // to its callback.
        Assert.Equal(["40", "30", "over"], received);
        Assert.False(Game.StoryManager.GetStorying());

        // A lost connection clears the queue of events. The end story follows when the player is back.
        received.Clear();
        Game.StoryManager.StartComboStory(1, static () => received.Add("over"));
        Game.StoryManager.EndComboStory(1);
        // The end story has been requested but not yet started, so clearing the queue drops it at
        // this moment.
        Game.EventManager.Clear();
        client.SendFromServer((ServerMessageID.ServerEnterRoomRsp, client.RoomNamed("next")));
        client.AwaitRoom("next");
        Await("over");
        // The end story and the callback come once each, although the queue was cleared in
        // between.
        Assert.Equal(["10", "50", "over"], received);

        // A combo without stories ends at once.
        Game.StoryManager.StartComboStory(3, static () => received.Add("empty"));
        // There is no wait before this check, so the callback must have run within the call
        // itself.
        Assert.Equal("empty", received[^1]);

        // Adds a row under the id, or replaces the one that the tables already have.
        void Combo(int id, int start, string list, int end, string until = "") => tables.GetResStoryComboList().dictTable[(long)id] =
            new ResStoryCombo { ID = id, StartStory = start, Storys = list, EndStory = end, EndCondition = until };
    });

    /// <summary>Sends that the player has finished a quest with these rewards.</summary>
    static void FinishQuest(ClientInRoom client, params TaskReward[] rewards)
    {
        // The rewards are looked up in this table, so the quest must be in it before the message
        // arrives.
        Game.TaskManager.TotalDict[QuestId] = new TaskItem { id = QuestId, taskRewardList = [.. rewards] };
        // The quest is sent twice in one message, first without a status and then as finished, so
        // the client sees it change to finished.
        client.SendFromServer((ServerMessageID.ServerTaskScheduleNtf, new Server_TaskSchedule_Ntf
        {
            IsAccept = 1,
            Tasks = { new Task_Entry { TaskId = QuestId }, new Task_Entry { TaskId = QuestId, Status = (int)TaskState.Finished } },
        }));
    }

    /// <summary>
    /// Returns at once if the message is already in the list, so it only proves something new after
    /// a Clear or for an entry not seen before.
    /// </summary>
    static void Await(string message) => Until(() => received.Contains(message));

    /// <summary>
    /// Checks before passing time, so a condition that already holds costs no frame. Otherwise each
    /// round runs a frame of 0.05 seconds with the server and updates the Lua timers before it
    /// checks again.
    /// </summary>
    static void Until(Func<bool> condition) => Headless.Until(() =>
    {
        if (condition())
            return true;
        Headless.FrameWithServer(0.05);
        LuaTimers.inst.Update(); // Only drawn frames update these timers, and this test draws none.
        return condition();
    });
}
