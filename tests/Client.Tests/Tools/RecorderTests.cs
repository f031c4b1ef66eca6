/*
 * Checks that GKATManager records a client session to a file and replays it faithfully, and that
 * GKATWindow can replay and delete such files. A typical test passes a callback to Record, which
 * drives the client while a recorder listens and returns the path of the finished file; Replay
 * then starts another run and loads that file into a second manager. Time passes either through
 * Advance, which moves the manual clock and updates only the manager, or through Frames, which
 * steps the game loop before each update. The window and the clock are static: Start reopens the
 * one and replaces the other, so a started run begins at the Unix epoch.
 */
using System.Diagnostics;
using System.Numerics;
using System.Text.Json;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Kit;
using Engine.Scenes;
using Engine.Ui;
using Google.Protobuf;
using Tovrin;
using InputEvent = Engine.Display.InputEvent;

namespace Game.Tests;

public sealed class RecorderTests
{
    static readonly ScriptedWindow window = new(1280, 720, new NullGpu { KeepContent = false });
    /// <summary>
    /// Start replaces this object, so helpers must read the field anew instead of keeping a
    /// reference from an earlier run, which would no longer drive the clock.
    /// </summary>
    static ManualTime time = new(DateTime.UnixEpoch);

    /// <summary>
    /// Runs the session between Init and WriteRecording, then renames the result to a predictable
    /// name that starts with "AutoTest-". The name must be unused in the folder, because File.Move
    /// throws if the target exists.
    /// </summary>
    static string Record(string name, Action<GKATManager> session)
    {
        Start();
        var recorder = new GKATManager();
        recorder.Init();
        session(recorder);
        recorder.WriteRecording();
        string file = Path.Combine(GKATManager.Folder, "AutoTest-" + name);
        File.Move(recorder.CurrentFile, file);
        return file;
    }

    /// <summary>Starts another run of the client.</summary>
    static void Start()
    {
        // The field and the clock must share one object; otherwise Advance would move a time that
        // the client does not read.
        Clock.Source = time = new ManualTime(DateTime.UnixEpoch);
        Screen.Open(window);
    }

    /// <summary>
    /// The time moves before the update, so the manager sees the new time in that same update. The
    /// game loop is not stepped, so queued window input stays unhandled.
    /// </summary>
    static void Advance(GKATManager recorder, double seconds)
    {
        time.Advance(seconds);
        recorder.Update();
    }

    /// <summary>
    /// Hands a message without content straight to the manager, with no connection involved. Tests
    /// can tell such messages apart only by their id.
    /// </summary>
    static void Receive(GKATManager recorder, ServerMessageID id) =>
        recorder.OnNetDelegate(new ProtocolStruct(new MsgHead { Id = (uint)id, Data = ByteString.Empty }), socketType: 1);

    [Fact]
    public void ChosenRecordings_PlayInOrder() => FreshClient.Run(static () =>
    {
        // The letters are deliberately not in alphabetical order, so the test fails if the chosen
        // files are played sorted by name instead of in the order of the list.
        List<string> files = [.. new[] { "b", "c", "a" }.Select(name => Record(name, static recorder =>
            Receive(recorder, ServerMessageID.ServerPingRes)))];
        new GKATManager().Choose(files, SimulateMode.Once);
        Assert.Equal("b c a", PlayAll());
        new GKATManager().Choose(files, SimulateMode.Loop);
        // Loop never runs out of files, so the limit in PlayAll ends it: seven runs are two full
        // rounds of three and the first file again.
        Assert.Equal("b c a b c a b", PlayAll());

        static string PlayAll()
        {
            var played = new List<string>();
            // The count is checked first, so after the seventh run TakeNextRun is not called
            // again. With Once, TakeNextRun ends the loop by returning false after the third file.
            while (played.Count < 7 && GKATManager.TakeNextRun())
            {
                var run = new GKATManager();
                run.Init();
                // No time passed while these files were recorded, so two updates a second apart
                // are enough to finish a run and have the next one offered.
                Advance(run, 1);
                Advance(run, 1);
                // File names end with the recording's letter, for example "AutoTest-b", so the
                // last character identifies the file.
                played.Add(run.CurrentFile[^1..]);
            }
            return string.Join(' ', played);
        }
    });

    [Fact]
    public void FileWithoutEvents_IsRejected() => FreshClient.Run(static () =>
    {
        string file = Record("empty", static _ => { });
        // Covers a null document, a missing list, a null list and an empty list. All four must
        // fail with an error that names the list, rather than start a replay with nothing to play.
        foreach (string text in new[] { "null", "{}", """{ "_msgLst": null }""", """{ "_msgLst": [] }""" })
        {
            File.WriteAllText(file, text);
            Assert.Contains("_msgLst", Assert.Throws<JsonException>(() => Replay(file)).Message);
        }
    });

    [Fact]
    public void SlowLoading_DelaysTheRestOfTheReplay() => FreshClient.Run(static () =>
    {
        // The load lasts from second 1 to second 2, and both messages arrive at second 3, one
        // second after the load has finished. The replay has to keep that distance.
        string file = Record("load", static recorder =>
        {
            Advance(recorder, 1);
            recorder.OnLoadDelegate(LoadType.LoadScene, "Room");
            Advance(recorder, 1);
            recorder.OnLoadDelegateFinishCallback(LoadType.LoadScene, "Room");
            Advance(recorder, 1);
            Receive(recorder, ServerMessageID.ServerEnterRoomRsp);
            Receive(recorder, ServerMessageID.ServerPingRes);
        });
        var replay = Replay(file);
        int received = 0;
        replay.MessageHandler = (_, _) => received++;
        // The replayed load lasts from second 1 to second 4, two seconds longer than the recorded
        // one. The messages are therefore due at second 5 instead of 3: none have arrived at 4.9,
        // and both have at 5.1.
        Advance(replay, 1);
        replay.OnLoadDelegate(LoadType.LoadScene, "Room");
        Advance(replay, 3);
        Assert.Equal(0, received);
        replay.OnLoadDelegateFinishCallback(LoadType.LoadScene, "Room");
        Advance(replay, 0.9);
        Assert.Equal(0, received);
        Advance(replay, 0.2);
        // Both messages are expected in the same step, although the file stores the second one two
        // seconds after the first, as the times below show.
        Assert.Equal(2, received);

        // After the message for entering a room, the recorder adds two seconds to all times.
        var times = JsonSerializer.Deserialize<GKATRecode>(File.ReadAllBytes(file))!.Entries.Select(entry => entry.time);
        // The session makes four calls, at seconds 1, 2, 3 and 3, and the last is stored as 3 + 2
        // = 5. The entry at 0 and the other one at 5 are added by the recorder itself.
        Assert.Equal([0, 1, 2, 3, 5, 5], times);
    });

    [Fact]
    public void LoadRecordedMuchLater_DoesNotDelayTheReplay() => FreshClient.Run(static () =>
    {
        // The message is recorded at second 1, but the load only at second 101, so the load cannot
        // be something the message had to wait for.
        string file = Record("later", static recorder =>
        {
            Advance(recorder, 1);
            Receive(recorder, ServerMessageID.ServerPingRes);
            Advance(recorder, 100);
            recorder.OnLoadDelegate(LoadType.LoadScene, "Room");
            Advance(recorder, 1);
            recorder.OnLoadDelegateFinishCallback(LoadType.LoadScene, "Room");
        });
        var replay = Replay(file);
        int received = 0;
        replay.MessageHandler = (_, _) => received++;
        // This load starts at second 0 and is never finished. The message must still arrive on
        // time, since its recording precedes the load; a replay that paused during any load would
        // receive nothing here.
        replay.OnLoadDelegate(LoadType.LoadScene, "Room");
        Advance(replay, 1.1);
        Assert.Equal(1, received);
    });

    [Fact]
    public void ReplayedInput_ReachesMovedFieldsButHidesPasswords() => FreshClient.Run(static () =>
    {
        string file = Record("windows", static recorder =>
        {
            // The order decides the positions: "login" is second and starts at x = 250, so its
            // field spans 270 to 370 horizontally and 90 to 130 vertically. The click at (300,
            // 110) lands in it.
            OpenWindows("other", "login");
            Click(300, 110);
            foreach (char letter in "Secret")
            {
                // Relies on the letter keys being consecutive: for 'e' the offset is 'E' - 'A' =
                // 4, which gives the key four after A.
                var key = Key.A + (char.ToUpperInvariant(letter) - 'A');
                window.Enqueue(new InputEvent(InputKind.KeyDown, Code: (int)key));
                window.Enqueue(new InputEvent(InputKind.Text, Text: $"{letter}"));
                // Adding a character adds its code, so x lies between 383 for 'S' and 416 for 't'.
                // That is to the right of the field, which nevertheless keeps the focus and
                // receives the text.
                window.Enqueue(new InputEvent(InputKind.PointerMove, 300 + letter, 110));
                GameLoop.Step();

                // The field loses the focus before the last key is released.
                if (letter == 't')
                    Stage.Instance.Focus = null;
                // For the last letter, this release arrives when no password field has the focus.
                // The recorder must still hide its key code, which the check of the recorded
                // entries below covers.
                window.Enqueue(new InputEvent(InputKind.KeyUp, Code: (int)key));
                GameLoop.Step();
            }
            Assert.Equal("Secret", Field("login").Text);
            Advance(recorder, 1);
        });
        var recorded = JsonSerializer.Deserialize<GKATRecode>(File.ReadAllBytes(file))!.Entries.Select(entry => entry.inputData);
        // Removing the asterisks must leave nothing, so recorded text may consist only of
        // asterisks. Key codes and characters must be blank in all entries, not just in those for
        // typed text.
        Assert.All(recorded, static entry =>
            Assert.Equal((0, '\0', ""), (entry.inputEvent.keyCode, entry.inputEvent.character, entry.str.Replace("*", ""))));

        var replay = Replay(file);
        // Replayed input is put in the window's queue, so it takes the same path as real input.
        // Frames updates the manager after the step, so an event replayed in one frame is handled
        // in the next.
        replay.InputHandler = window.Enqueue;
        // The windows are swapped, so (300, 110) now lies in "other". The text reaches "login"
        // only if the replay finds the target by its recorded identity instead of its position.
        OpenWindows("login", "other");
        Frames(replay, 100);
        // "Secret" has six letters, so six asterisks are typed in its place.
        Assert.Equal(("******", ""), (Field("login").Text, Field("other").Text));
    });

    [Fact]
    public void ReplayedClick_ReachesAWidgetOnASceneObject() => FreshClient.Run(static () =>
    {
        string file = Record("widget", static recorder =>
        {
            var button = OpenButton(0);
            Click(50, 50);
            Advance(recorder, 1);
            // Removed before the replay, so that World.Find below can only return the button that
            // the replay opens.
            button.DestroyNow();
        });
        var replay = Replay(file);
        replay.InputHandler = window.Enqueue;
        // The button now covers x = 300 to 400, so the recorded point (50, 50) would miss it if
        // the position were replayed unchanged.
        OpenButton(300);
        int clicks = 0;
        World.Find<Button>()!.Clicked += () => clicks++;
        Frames(replay, 20);
        Assert.Equal(1, clicks);
    });

    /// <summary>Recordings of other tools can contain clicks without the input that causes them.</summary>
    [Fact]
    public void RecordedClicksWithoutInput_AreReplayed() => FreshClient.Run(static () =>
    {
        string file = Record("clicks", static _ => { });
        // The first click names a window and its child, here the field at index 0; the others name
        // a scene object by path. No object is called "Unknown", so that entry must be skipped
        // without stopping the replay.
        UIMsgData[] clicks =
        [
            new() { type = UIType.Window, FGUIStrType = UIEvent.Click, FGUISource = 1, children = ["login", "0"], childCode = 0b10 },
            new() { type = UIType.Scene, objPath = "Button" },
            new() { type = UIType.Scene, objPath = "Unknown" },
        ];
        // Replaces the whole file, including the entries that the recorder writes by itself, so
        // only these clicks are replayed. They have no time set and are expected within two
        // frames.
        File.WriteAllText(file, JsonSerializer.Serialize(
            new GKATRecode { Entries = [.. clicks.Select(static click => new GKATData { inputData = click })] }));
        var replay = Replay(file);
        var clicked = new List<string>();
        OpenWindows("other", "login");
        Field("login").On(UIEvent.Click).Add(_ => clicked.Add("field"));
        OpenButton(0);
        World.Find<Button>()!.Clicked += () => clicked.Add("button");
        Frames(replay, 2);
        Assert.Equal(["field", "button"], clicked);
    });

    /// <summary>
    /// Opens a button of 100 by 100 whose left edge is at x. The frame at the end lets it take its
    /// place before a test sends input to it.
    /// </summary>
    static SceneObject OpenButton(float x)
    {
        var button = new SceneObject("Button");
        button.Add<Button>();
        button.Get<Area>()!.Place(Vector2.Zero, new Vector2(100), new Vector2(x, 0));
        GameLoop.Step();
        return button;
    }

    [Fact]
    public void RecorderWindow_ReplaysAndDeletesRecordings() => FreshClient.Run(static () =>
    {
        // These points depend on the tool's layout, and must be changed along with it.
        var simulateButton = new Vector2(95, 20);
        var deleteButton = new Vector2(180, 20);
        var lastVisibleRecording = new Vector2(20, 445);
        string old = Record("2020", static _ => { });
        // Twenty newer files push the recording from 2020 out of the visible part of the list.
        // They can be empty, because this test never replays them.
        for (int i = 0; i < 20; i++)
            File.WriteAllText(Path.Combine(GKATManager.Folder, $"AutoTest-2021-{i}"), "");
        Start();
        var session = new GKATManager();
        session.Init();
        var tool = new GKATWindow(session);
        tool.HandleInput([new InputEvent(InputKind.KeyDown, Code: (int)Key.F12)]);
        Press(tool, deleteButton); // Nothing is selected yet.
        Assert.True(File.Exists(old));

        // The oldest recording is at the end of a long list.
        for (int i = 0; i < 20; i++)
            tool.HandleInput([new InputEvent(InputKind.Wheel, Y: -1)]);
        Press(tool, lastVisibleRecording);
        Press(tool, deleteButton);
        Assert.False(File.Exists(old));

        // Without a selection, the session itself is replayed.
        Press(tool, simulateButton);
        Assert.True(GKATManager.TakeNextRun());
        var replay = new GKATManager();
        replay.Init();
        // GetState is true for a manager that replays and false for one that records.
        Assert.Equal((true, session.CurrentFile), (replay.GetState, replay.CurrentFile));
        Assert.Empty(replay.Chosen); // so the game stays open at the end
        // The file being replayed cannot be deleted, and the refusal is reported as an error code
        // instead of an exception.
        Assert.Equal(ErrorCode.ContainSimulatingFile, replay.DeleteFile([replay.CurrentFile]));

        // The selection is saved, both after stopping a replay and after switching to recording.
        replay.SaveAndQuit([replay.CurrentFile]);
        Assert.False(GKATManager.TakeNextRun());
        replay.ChangeState([replay.CurrentFile]);
        var after = new GKATManager();
        after.Init();
        Assert.Equal((false, replay.CurrentFile), (after.GetState, Assert.Single(after.Chosen)));

        // It also survives when the recorder starts again.
        after.Choose([replay.CurrentFile], SimulateMode.Loop);
        // Another manager requests the recording, and the second Init reads the saved state again.
        // The mode and the selection must come back although nothing is replayed.
        new GKATManager().RecordNextRun();
        after.Init();
        Assert.Equal(
            (false, SimulateMode.Loop, replay.CurrentFile), (after.GetState, after.Mode, Assert.Single(after.Chosen)));
    });

    [Fact]
    public void DeletedRecording_DoesNotChangeWhichRecordingIsNext() => FreshClient.Run(static () =>
    {
        string[] files = [.. new[] { "a", "b", "c" }.Select(name => Record(name, static _ => { }))];
        // The third file plays first, then the first one. The second is not chosen, so deleting it
        // during the replay must leave the next file unchanged.
        new GKATManager().Choose([files[2], files[0]], SimulateMode.Once);
        var replay = new GKATManager();
        replay.Init();
        Assert.Equal(files[2], replay.CurrentFile);
        Assert.Equal(ErrorCode.None, replay.DeleteFile([files[1]]));
        var next = new GKATManager();
        next.Init();
        Assert.Equal(files[0], next.CurrentFile);
        // The third file has been played already, so it can be deleted while the first one is
        // running.
        Assert.Equal(ErrorCode.None, next.DeleteFile([files[2]]));

        // The last chosen recording is being played, so none is next.
        Assert.Contains("\"_fileIndex\":-1", File.ReadAllText(Path.Combine(GKATManager.Folder, "State")));
    });

    [Fact]
    public void RecordingWithoutStartTime_UsesTheTimeInItsName() => FreshClient.Run(static () =>
    {
        string file = Record("2021-03-04-15-02-09", static _ => { });
        string text = File.ReadAllText(file);
        Assert.Equal(DateTime.UnixEpoch, Replay(file).UtcStart);
        // Renaming the property makes the stored start time impossible to find, which forces the
        // manager to fall back on the file name. The name holds local time, so the result is
        // converted before it is compared.
        File.WriteAllText(file, text.Replace("_utcStart", "_other"));
        Assert.Equal(new DateTime(2021, 3, 4, 15, 2, 9), Replay(file).UtcStart.ToLocalTime());
    });

    [Fact]
    public void Replay_ReturnsTheRecordedRandomNumbers() => FreshClient.Run(static () =>
    {
        string file = Record("numbers", static recorder =>
        {
            Dice.Seed(5);
            // The callback is static and cannot capture variables, so the numbers leave it through
            // AppContext. The float is drawn first and the integer second.
            AppContext.SetData("drawn", $"{recorder.GetRandomRange(0f, 1f)} {recorder.GetRandomRange(0, 100)}");
        });
        var replay = Replay(file);

        // Integers and floats can be requested in another order than in the recording.
        int whole = replay.GetRandomRange(0, 100);
        Assert.Equal(AppContext.GetData("drawn"), $"{replay.GetRandomRange(0f, 1f)} {whole}");
        // Zero lies outside the requested range: once the recorded numbers are used up, the range
        // is not applied.
        Assert.Equal(0, replay.GetRandomRange(1f, 2f)); // No more numbers were recorded.
    });

    /// <summary>
    /// Sends the press straight to the tool instead of the window's queue. It needs no release,
    /// because the tool reacts to the press alone.
    /// </summary>
    static void Press(GKATWindow tool, Vector2 position) =>
        tool.HandleInput([new InputEvent(InputKind.PointerDown, position.X, position.Y, Code: 1)]);

    [Fact]
    public void ReplayedDrag_ScrollsToTheSamePosition() => FreshClient.Run(static () =>
    {
        string file = Record("drag", static recorder =>
        {
            OpenList();
            Frames(recorder, OpeningFrames);
            window.Enqueue(new InputEvent(InputKind.PointerDown, 100, 150, Code: 1, Clicks: 1));
            // Nine moves of 12, one per frame, take the pointer from 150 to 42, a drag of 108 in
            // total.
            for (int i = 1; i < 10; i++)
            {
                Frames(recorder, 1);
                window.Enqueue(new InputEvent(InputKind.PointerMove, 100, 150 - 12 * i));
            }
            Frames(recorder, 1);
            window.Enqueue(new InputEvent(InputKind.PointerUp, 100, 42, Code: 1));
            Frames(recorder, 100);
            AppContext.SetData("position", ScrollPosition);
        });
        // Makes sure that the recorded drag really scrolled; otherwise two lists at position 0
        // would pass the comparison below.
        Assert.True((float)AppContext.GetData("position")! > 100);

        var replay = Replay(file);
        replay.InputHandler = window.Enqueue;
        OpenList();
        // The recording took 60 + 10 + 100 = 170 frames, so 200 are enough to play all of it.
        Frames(replay, 200);
        Assert.Equal((float)AppContext.GetData("position")!, ScrollPosition, 0.1f);
    });

    /// <summary>The number of frames until the window's opening animation is over.</summary>
    const int OpeningFrames = 60;

    static float ScrollPosition => ((GComponent)((Window)GRoot.Instance.GetChild("list")!).GetChildAt(0)).ScrollPane!.PosY;

    /// <summary>
    /// The content is 1000 high in a list of 200, which leaves 800 to scroll. Older windows are
    /// closed first, so ScrollPosition finds just this list by its name.
    /// </summary>
    static void OpenList()
    {
        GRoot.Instance.CloseAllWindows();
        var opened = new Window { Name = "list", Size = new Vector2(200, 200) };
        var list = new GComponent { Size = new Vector2(200, 200) };
        list.AddChild(new GComponent { Size = new Vector2(180, 1000) });
        list.SetOverflow(Overflow.Scroll);
        opened.AddChild(list);
        opened.Show();
    }

    static void Frames(GKATManager manager, int count)
    {
        for (int i = 0; i < count; i++)
        {
            GameLoop.Step();
            manager.Update();
        }
    }

    /// <summary>
    /// Choose has to come before Init, because Init decides from the saved choice whether the
    /// manager replays and which file it plays.
    /// </summary>
    static GKATManager Replay(string file)
    {
        Start();
        var replay = new GKATManager();
        replay.Choose([file], SimulateMode.Once);
        replay.Init();
        return replay;
    }

    /// <summary>Opens windows side by side.</summary>
    static void OpenWindows(params string[] names)
    {
        GRoot.Instance.CloseAllWindows();
        foreach (string name in names)
        {
            // The offset grows with the number of open windows: the first is at x = 0, the second
            // at 250. This is why the older ones are closed first.
            var opened = new Window { Name = name, Size = new Vector2(200, 200), XY = new Vector2(250 * GRoot.Instance.ChildCount, 0) };
            opened.AddChild(new GTextInput { Password = true, Size = new Vector2(100, 40), XY = new Vector2(20, 90) });
            opened.Show();
        }
        GameLoop.Step();
    }

    static GTextInput Field(string name) => (GTextInput)((Window)GRoot.Instance.GetChild(name)!).GetChildAt(0);

    /// <summary>
    /// The press and the release get a frame each, so the client sees the button held down in
    /// between.
    /// </summary>
    static void Click(float x, float y)
    {
        window.Enqueue(new InputEvent(InputKind.PointerDown, x, y, Code: 1, Clicks: 1));
        GameLoop.Step();
        window.Enqueue(new InputEvent(InputKind.PointerUp, x, y, Code: 1));
        GameLoop.Step();
    }

    /// <summary>
    /// Recorded input contains its time, but not its frame. If two frames had the same time, a replay could play it a frame too early.
    /// </summary>
    [Fact]
    public void FramesWhileLoading_HaveDifferentTimes() => FreshClient.Run(static () =>
    {
        Start();
        GameLoop.Loading = static () => true;
        for (int frame = 0; frame < 50; frame++)
        {
            // Nothing advances the manual clock here, so any difference must come from the step
            // itself.
            double start = Clock.RealTime;
            GameLoop.Step();
            Assert.True(Clock.RealTime > start, $"Frame {Clock.Frame} took no time");
        }
    });

    /// <summary>If the game ran faster to catch up, requests to the servers would time out.</summary>
    [Fact]
    public void GameAfterAHitch_RunsAtNormalSpeed() => FreshClient.Run(static () =>
    {
        var clock = new FrameClock(DateTime.UnixEpoch);
        // A real pause of one second stands for the hitch. The 50 frames of 0.01 seconds should
        // then take about 0.5 seconds; a clock that caught up would take almost none. There is no
        // upper limit, so a slow machine does not fail the test.
        Thread.Sleep(1000);
        long start = Stopwatch.GetTimestamp();
        for (int frame = 0; frame < 50; frame++)
            clock.Wait(0.01);
        Assert.InRange(Stopwatch.GetElapsedTime(start).TotalSeconds, 0.3, double.MaxValue);
    });
}
