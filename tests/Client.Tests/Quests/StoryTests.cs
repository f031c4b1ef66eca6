/*
 * Checks that stories change the client's world while they run and leave it as it was when they
 * end, are skipped or are cut off. Most tests put an NPC beside the player, start a story through
 * StoryManager and let time pass with Headless, since nothing advances by itself. They then
 * compare a text that describes the world, from State() or Changes(), with the one from before.
 * Some write their own rows into the story table first, so the rows must be there before
 * StartStory is called.
 */
using System.Numerics;
using Engine.Ui;
using PallixResource;
using Tovrin;

namespace Game.Tests;

public sealed class StoryTests
{
    const int Story = 3001;
    const uint Odo = 4242;

    static GameApp Game => GameApp.Instance;

    static UIManager Windows => Game.FairyManager.uiMgr!;

    /// <summary>
    /// Lets a story play to its end and then cuts it off at ten different moments. State() is taken
    /// once before the first start, and each run has to lead back to exactly that text.
    /// </summary>
    [Fact]
    public void EndedStory_RevertsAllChanges() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        AddNpc(client);
        string before = State();
        var talks = new List<string>();
        float alpha = 0;
        // The window's alpha is read inside the callback, at the moment when the line is spoken. A
        // value read later would also be 1 for a window that had faded in.
        GameEvents.MainWnd_AddOneTalkWithPare.Add(talk =>
        {
            talks.Add($"{talk.objid}: {talk.chat}");
            alpha = GRoot.Instance.GetChild("TalkerWnd")!.Alpha;
        });
        var received = new List<string>();
        GameEvents.Story_Msg_Start_Rsp.Add(story => received.Add($"started {story}"));
        GameEvents.Story_Msg_End_Rsp.Add(story => received.Add($"ended {story}"));

        bool hasEnded = false;
        client.SentMessages.Clear();
        Assert.True(Game.StoryManager.StartStory(Story, () => hasEnded = true));
        // The first story is still running, so a second start must be refused.
        Assert.False(Game.StoryManager.StartStory(Story, null));
        // Proves that the story did change something. Without it, a story that does nothing would
        // pass the comparison with the earlier state.
        bool hasAppeared = false;
        while (!hasEnded)
        {
            Headless.FrameWithServer(0.05);
            hasAppeared |= State().Contains("dockhare");
        }
        Assert.True(hasAppeared);
        Assert.Equal([$"{Odo}: Over here! The fire is warm."], talks);
        Assert.Equal(1, alpha); // The speaker's legs would be visible through a window that fades in.
        Assert.Equal([$"started {Story}", $"ended {Story}"], received);
        Assert.Equal(before, State());
        // The list was cleared just before the start, so both requests belong to this story. They
        // may arrive after its callback, hence the wait.
        Headless.Until(() => client.SentMessages.Requests(ClientMessageID.ClientStoryReq, Client_Story_Req.Parser).Length == 2);

        // Interrupted stories leave nothing behind, either.
        for (int cut = 1; cut <= 10; cut++)
        {
            Assert.True(Game.StoryManager.StartStory(Story, null));
            Headless.Wait(cut * 0.7);
            if (cut % 2 == 0)
                GameEvents.Story_Msg_Skip_Story_Req.Raise();
            else
                client.SendFromServer((ServerMessageID.ServerChangeWorld, new Server_Change_World()));
            Headless.Until(() => !Game.StoryManager.GetStorying());
            Headless.Wait(0.1);
            Assert.Equal(before, State());
        }
        Assert.All(Headless.Errors, static line => Assert.Equal("ON_Server_Change_World Url is nil", line));
    });

    /// <summary>
    /// A click on 'next' must leave the window open while it shows replies about a quest, but a
    /// story has to close it. The three results are evaluated in order, so the first is taken
    /// before the story starts and the last one after it.
    /// </summary>
    [Fact]
    public void OnlyAStory_ClosesTheRepliesAboutAQuest() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        Assert.Equal([true, true, true], LuaInstance.luaEnv.Run("""
            local talk = uiMgr:OpenWindow('TalkerWnd', false)
            talk.showsQuestReplies = true
            talk:Child('next'):FireClick() -- as Space does
            return uiMgr.open.TalkerWnd == talk, CS.StoryManager.Instance:StartStory(3201), uiMgr.open.TalkerWnd == nil
            """));
    });

    /// <summary>
    /// Drives a single row by hand instead of starting a story, so the test has to call Update
    /// itself after each frame. The hare must stay when the row has finished, and go when the row
    /// is destroyed.
    /// </summary>
    [Fact]
    public void ActorOfAStory_AppearsOnceAfterAReconnect() => FreshClient.Run(static () =>
    {
        const int AppearRow = 3005;
        using var client = new ClientInRoom();
        AddNpc(client);
        int before = Hares();
        var node = Game.StoryManager.LoadStory(AppearRow)!;
        node.PendingAction();
        while (node.GetState() != StoryStateE.Disnable)
        {
            Headless.FrameWithServer(0.05);
            node.Update();
        }
        // The first round checks the finished row, the second one the state after a reconnect. The
        // second reconnect is covered by the count after Destory: a hare created twice would
        // remain there.
        for (int reconnects = 0; reconnects < 2; reconnects++)
        {
            Assert.Equal(before + 1, Hares());
            node.OnGameServerReconnectSuccess();
        }
        node.Destory();
        Assert.Equal(before, Hares());

        static int Hares() => Game.UnitManager.UnitLst.Count(static unit => unit is { Alive: true, Data.Prefab: "dockhare" });
    });

    /// <summary>
    /// A position that the server sends during a story must not move the actor until the story is
    /// over, and must not get lost either. This is tried with a row that has just started and with
    /// one that has already finished while a later row keeps the story going.
    /// </summary>
    [Fact]
    public void ServerMessagesAboutActors_WaitForTheEndOfTheStory() => FreshClient.Run(static () =>
    {
        const int Talk = 4;
        const int TalkRow = 9001;
        const int LightRow = 3102;
        using var client = new ClientInRoom();
        var odo = AddNpc(client);
        // A story of its own, made of a short talk and the existing light row that follows it. The
        // talk can thus be finished while the story still runs.
        DBManager.Getinstance().GetResStoryList().dictTable[(long)TalkRow] =
            new ResStory
            {
                ID = TalkRow, Type = Talk, Param1 = "villager", Param2 = "30020091", Param3 = "0.1", NextAfterStartID = LightRow,
            };

        // Odo's new position arrives as soon as the row has reached the state. A story has the id of its first row.
        foreach (var (story, row, state, x) in new[] { (Story, 3006, StoryStateE.Start, 7), (TalkRow, TalkRow, StoryStateE.Disnable, 8) })
        {
            var position = odo.Skin!.Position;
            Assert.True(Game.StoryManager.StartStory(story, null));
            Headless.Until(() => HasReached(row, state));
            // The message has coordinates in hundredths: X = 700 and Z = -300 become 7 and -3
            // below.
            client.SendFromServer((ServerMessageID.ServerPosSync, new Server_Pos_Sync { ObjId = Odo, X = x * 100, Z = -300, Speed = 100 }));
            Assert.Equal(position, odo.Skin.Position);
            GameEvents.Story_Msg_Skip_Story_Req.Raise();
            Headless.Frame();
            Assert.Equal(new Vector3(x, 0, -3), odo.Skin.Position);
        }

        // Headless.Until doesn't advance the client's time, so this method does.
        static bool HasReached(int row, StoryStateE state)
        {
            // The state is checked before time advances, so the message is sent in the same frame
            // in which the row has reached it.
            if (Game.StoryManager.GetStoryState(row) == state)
                return true;
            Headless.FrameWithServer(0.05);
            return false;
        }
    });

    /// <summary>
    /// Events wait in a queue while a loading window or a story is in the way. A rejected event
    /// gives null and an error: here a toast that is already waiting, an unknown name, and a story
    /// without its id.
    /// </summary>
    [Fact]
    public void StoriesAndToasts_FollowEachOther() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        AddNpc(client);
        var received = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(text => received.Add(text));
        GameEvents.Story_Msg_Start_Rsp.Add(story => received.Add($"{story}"));
        var events = Game.EventManager;
        Assert.NotNull(events.DispatchQueueEvent(EventQueueName.EventNodeShowToast, "one"));
        Assert.Null(events.DispatchQueueEvent(EventQueueName.EventNodeShowToast, "one"));
        Assert.NotNull(events.DispatchQueueEvent(EventQueueName.EventNodeShowToast, "two"));
        // Queued after both toasts, yet it is handled before them, as the order of the received
        // texts shows.
        events.DispatchQueueEvent(EventQueueName.EventNodeStartStory, Story, (Action)(() => received.Add("callback")));
        Assert.Null(events.DispatchQueueEvent("Nonsense"));
        Assert.Null(events.DispatchQueueEvent(EventQueueName.EventNodeStartStory));

        // The open window holds back the whole queue, so two seconds pass without any event.
        Windows.OpenWindow(UIWNDNAME.LoadingWnd, withAnim: false);
        Headless.Wait(2);
        Assert.Empty(received);
        Windows.CloseWindow(UIWNDNAME.LoadingWnd, dispose: true, withAnim: false);
        Headless.Wait(1);
        Assert.Equal(["3001"], received);
        // The toasts had to wait for the story. After the skip, its callback comes first, then one
        // toast, and the other one about a second later.
        GameEvents.Story_Msg_Skip_Story_Req.Raise();
        Headless.Wait(1);
        Assert.Equal(["3001", "callback", "one"], received);
        Headless.Wait(1);
        Assert.Equal(["3001", "callback", "one", "two"], received);

        // A change of worlds clears the queue.
        events.DispatchQueueEvent(EventQueueName.EventNodeShowToast, "three");
        // Sent before any time passes, so "three" is still waiting when the queue is cleared, and
        // "two" remains the last text.
        client.SendFromServer((ServerMessageID.ServerChangeWorld, new Server_Change_World()));
        Headless.Wait(3);
        Assert.Equal("two", received[^1]);
        Assert.Equal(3, Headless.Errors.Count(static line => line != "ON_Server_Change_World Url is nil")); // The three events that were rejected.
    });

    /// <summary>
    /// Tries one row after the other in a story of its own. Each must cause exactly the expected
    /// change, and skipping the story must take that change back.
    /// </summary>
    [Fact]
    public void EachStoryRow_RevertsItsChanges() => FreshClient.Run(static () =>
    {
        const int Row = 9001;
        using var client = new ClientInRoom();
        var (odo, mira) = (AddNpc(client).Skin!, AddNpc(client, 4243, "pedlar").Skin!);
        var (lights, sounds) = (WeatherManager.Instance.WeatherObj!.mTerrainLightMapObj!, SoundManager.Instance);
        // The hat is hidden beforehand so that a row can show it. That is why hiding it again
        // counts as no change, and why ending either row must leave it hidden.
        odo.WexaAnimRender!.AddHideLayers("hat");
        // The number of lights before any story. Only lights beyond it count as a change.
        int lit = Lit();
        // Lets a row name its creature by the number 9001 as well as by the prefab "pedlar".
        DBManager.Getinstance().GetRescreature_appearList().dictTable[(long)Row] = new Rescreature_appear { ID = Row, Prefab = "pedlar" };
        Assert.Equal("", Changes());

        // The types of rows in the tables.
        const int Appear = 2;
        const int Sound = 10; // Param3 = 1 plays the sound.
        const int ShakeCamera = 11;
        const int Light = 13;
        const int Attach = 14;
        const int Wear = 101; // Param3 = 1 puts the part on.
        const int HideLayers = 102; // Param3 = 1 hides the part.

        // Values of Param3 for Appear. Any other number creates a creature at that distance; the sign doesn't matter.
        const string Hide = "-1";
        const string Show = "-2";
        foreach (var (row, expected) in new[]
        {
            (new ResStory { Type = Attach, Param1 = "villager", Param2 = "pedlar", Param3 = "head" }, "carries"),
            (new ResStory { Type = Light, Param1 = "villager", Param2 = "3", Param3 = "2" }, "light"),
            (new ResStory { Type = Sound, Param1 = "villager", Param2 = "creatures/dockhare", Param3 = "1" }, "sound"),
            (new ResStory { Type = Sound, Param1 = "villager", Param2 = "creatures/dockhare", Param3 = "2" }, ""),
            (new ResStory { Type = Appear, Param1 = "pedlar", Param3 = Hide }, "hidden"),
            (new ResStory { Type = Appear, Param1 = "pedlar", Param3 = Show }, ""),
            (new ResStory { Type = Appear, Param1 = $"{Row}", Param3 = Hide }, "hidden"),
            (new ResStory { Type = Appear, Param1 = "1", Param2 = "villager", Param3 = "-3" }, "hare"),
            (new ResStory { Type = Appear, Param1 = "1", Param2 = "villager", Param3 = "-99" }, "hare"), // farther than the search goes
            (new ResStory { Type = Wear, Param1 = "villager", Param2 = "crown", Param3 = "1" }, "wears crown"),
            (new ResStory { Type = HideLayers, Param1 = "villager", Param2 = "hat" }, "shows hat"),
            (new ResStory { Type = HideLayers, Param1 = "villager", Param2 = "hat", Param3 = "1" }, ""),
        })
        {
            // All cases use the same two ids, so each one overwrites the rows of the case before
            // it.
            row.ID = Row;

            // The next row starts later, which keeps the story running until then.
            (row.NextAfterStartID, row.NextAfterStartTime) = (Row + 1, 1);
            var rows = DBManager.Getinstance().GetResStoryList().dictTable;
            (rows[(long)Row], rows[Row + 1L]) = (row, new ResStory { ID = Row + 1, Type = ShakeCamera, Param1 = "1" });
            Assert.True(Game.StoryManager.StartStory(Row, null));
            Headless.Wait(0.1);
            // The type is compared with itself so that a failure shows which row it belongs to.
            Assert.Equal((row.Type, expected), (row.Type, Changes()));
            GameEvents.Story_Msg_Skip_Story_Req.Raise();
            // No frame passes after the skip, so the changes must be reverted at once and not
            // during a later update.
            Assert.Equal((row.Type, ""), (row.Type, Changes()));
        }

        int Lit() => lights.Transform.Children.Count(static spot => spot.Object.Active);

        // Joins the names of all changes that can be seen now, or gives an empty text if there are
        // none. A row with an unwanted second effect therefore fails too, for example with
        // "carrieslight". A hare counts from a distance of 3, which the row with -3 just reaches.
        string Changes() => string.Concat(
            mira.SkinObj!.Transform.Parent == odo.PrefabRootObj!.Transform ? "carries" : "",
            Lit() > lit ? "light" : "",
            sounds.BPlaying(odo.SkinObj, "creatures/dockhare") ? "sound" : "",
            mira.Show ? "" : "hidden",
            Game.UnitManager.GetNearest("dockhare")?.Skin is { } hare && Vector3.Distance(hare.Position, odo.Position) >= 3 ? "hare" : "",
            odo.WexaAnimRender.OverrideBuild.Contains("crown") ? "wears crown" : "",
            odo.WexaAnimRender.HideLayers.Contains("hat") ? "" : "shows hat");
    });

    /// <summary>Adds an NPC beside the player, by default Odo.</summary>
    static UnitBase AddNpc(ClientInRoom client, uint unitId = Odo, string prefab = "villager")
    {
        // The message is changed before it is sent, so the client meets the NPC with this prefab
        // from the start. Several NPCs in one room need different ids.
        var (id, message) = client.Appearing(unitId);
        var person = ((Server_Creature_Appear)message).Creature;
        (person.Prefab, person.NpcConfigid, person.Animupdate) = (prefab, 1, null);
        client.SendFromServer((id, message));
        // The skin is loaded over several frames, and callers use it right away, so this waits
        // until it is complete.
        Headless.Until(() => Game.UnitManager.GetUnitByObjId(unitId) is { BLoadSkinComplete: true, Skin.FirstLoadLock: false });
        return Game.UnitManager.GetUnitByObjId(unitId)!;
    }

    /// <summary>Everything that stories change and have to revert.</summary>
    static string State()
    {
        var level = Game.GameData.CurLevelData;
        // The prefabs are listed in the order of the units, so an actor that is left over, missing
        // or out of place changes the text. Parts of the camera that don't exist yet give an empty
        // text.
        return $"{Game.LevelManager?.CameraCtrl?.CameraMove?.CurrentDistance} {level.CameraNewTarget} {Game.StoryManager.UIHideInStory} "
            + $"{JAnimRender.enableRangeUpdate} {string.Join(' ', Game.UnitManager.UnitLst.Select(unit => unit.Data!.Prefab))}";
    }
}
