/*
 * Exercises the chat test screens and the client's UI components in a real scene, with scripted
 * input instead of a user. Each test that needs a window creates a Tester, which prepares the
 * client, opens the window and starts a local chat service; disposing it clears the scene and
 * shuts both down. Find, Type and Read reach the widgets of a screen by their path of names, while
 * Tester.Click and Tester.Point queue input and step the game loop once. Replies of the service
 * arrive some time later, so tests wait for them with Headless.Until. The small classes at the end
 * record the callbacks or vertices that a test compares.
 */
using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Kit;
using Engine.Scenes;
using GGUI;
using Servers;
using Stage = Engine.Ui.Stage;
using UITexture = Engine.Ui.UITexture;

namespace Game.Tests;

public sealed class TestScreenTests
{
    [Fact]
    public void ClientsInAChannel_ReceiveEachOthersMessages() => FreshClient.Run(static () =>
    {
        using var tester = new Tester();
        SceneObject[] clients = [tester.Open("Ann"), tester.Open("Bob")];
        foreach (var client in clients)
        {
            // The object's name doubles as the user id, which is why the private message below can
            // be addressed to "Bob".
            Type(client, "LogInOutPanel/UserInputField", client.Name);
            tester.Click(client, "LogInOutPanel/Log in");
            // The reply comes over the network, so the test waits for its status before it opens
            // the next panel.
            Headless.Until(() => Read(client, "LogInOutPanel/ReceiveMessage").Contains("KDefault"));
            tester.Click(client, "Channels");
            Type(client, "ChannelCfgPanel/CnlCidInputField", "well");
            tester.Click(client, "ChannelCfgPanel/Join");
            Headless.Until(() => Read(client, "ChannelCfgPanel/CnlLogMessage").Contains("<b>Cid:</b>well"));
        }
        // Sending needs a loop of its own: both clients must have joined before either sends, or
        // the first message could be sent before the second client is in the channel.
        foreach (var client in clients)
        {
            tester.Click(client, "In a channel");
            Type(client, "ChannelMsgPanel/CnlCidInputField", "well");
            Type(client, "ChannelMsgPanel/MessageInputField", $"{client.Name} is here");
            tester.Click(client, "ChannelMsgPanel/Send");
        }
        // The whole text is compared, so the test also fails if a client sees its own message or
        // receives one twice.
        Headless.Until(() => Read(clients[0], "ChannelMsgPanel/GuildMessage") == "T C: Bob is here\n");
        Headless.Until(() => Read(clients[1], "ChannelMsgPanel/GuildMessage") == "T C: Ann is here\n");

        tester.Click(clients[0], "Private");
        Type(clients[0], "PersonalMsgPanel/ToUidInputField", "Bob");
        Type(clients[0], "PersonalMsgPanel/MsgInputField", "between us");
        tester.Click(clients[0], "PersonalMsgPanel/Send");
        Headless.Until(() => Read(clients[1], "PersonalMsgPanel/ReceiveFromUsrMessage") == "T C: between us\n");
        // Checked only after the private message has arrived; before that, its absence from the
        // channel would prove nothing.
        Assert.DoesNotContain("between us", Read(clients[1], "ChannelMsgPanel/GuildMessage"));
    });

    [Fact]
    public void InvalidLogins_AllGetAResponse() => FreshClient.Run(static () =>
    {
        const int LoginTest = 4;
        using var tester = new Tester();
        var client = tester.Open("Tester");
        tester.Click(client, "Load");
        Find(client, "TestPanel/Dropdown").Get<Choice>()!.Index = LoginTest;
        tester.Click(client, "TestPanel/Start");
        // The seventh numbered entry shows that the last response is there. Reading earlier could
        // miss some of the statuses.
        Headless.Until(() => Read(client, "TestPanel/ReceiveOutput").Contains("[0007]"));

        // The first login is valid. The service ignores the app id, which is wrong in the next two.
        string[] responses = [.. Read(client, "TestPanel/ReceiveOutput").Split('\n').Where(line => line.Contains("Status"))];
        // The lines are cut by the length of the prefix, so they match only if they begin with it.
        // Three accepted logins, the valid one and the two with a wrong app id, are followed by
        // four rejected ones.
        Assert.Equal(["KDefault", "KDefault", "KDefault", "KInvalid", "KInvalid", "KInvalid", "KInvalid"],
            responses.Select(line => line["<b>Status:</b>".Length..]));
    });

    [Fact]
    public void LongList_ReusesAFewItems() => FreshClient.Run(static () =>
    {
        const int Rows = 1000;
        using var tester = new Tester();
        var view = new SceneObject("View");
        // A view of 400 by 400 shows four rows of two cells, each 100 by 100. While scrolling, a
        // fifth row can be partly visible, so 8 to 10 items are in use.
        view.Add<Area>().Place(Vector2.Zero, new Vector2(400));
        view.Add<ScrollList>();
        var list = new SceneObject("Content", view.Transform).Add<DynamicInfinityListRenderer>();
        (list.cellSize, list.columnCount, list.renderGO) = (new Vector2(100), 2, new SceneObject("Row") { Active = false });
        // The template needs its Row before InitRendererList, because the list's items are made
        // from it and are expected to carry one.
        list.renderGO.Add<Row>();
        list.InitRendererList();
        list.SetDataProvider([.. Enumerable.Range(0, Rows).Select(number => $"{number}")]);
        // These are the same few objects for the whole test. Scrolling gives them other indices
        // instead of creating more, so the array stays valid.
        var items = list.Transform.Children.Select(child => child.Object.Get<Row>()!).ToArray();
        GameLoop.Step();
        // Goes from the start to the middle, to the end and all the way back, so items are reused
        // in both directions.
        foreach (int target in new[] { 0, 501, Rows - 1, 0 })
        {
            list.LocateRenderItemAtIndex(target, 0.5f);
            // Twelve steps of 0.05 seconds last 0.6 seconds, slightly longer than the movement of
            // 0.5, so the target must be visible after the loop.
            for (int i = 0; i < 12; i++)
            {
                Headless.Step(0.05);
                var shown = items.Where(item => item.Object.Active).ToArray();
                Assert.InRange(shown.Length, 8, 10);
                // The data of a row is its own number as text, so an item that kept its old data
                // after moving to another index is noticed at once.
                Assert.All(shown, item => Assert.Equal($"{item.DRect!.Index}", item.GetData()));
            }
            Assert.Contains(items, item => item.DRect?.Index == target);
        }
        // After travelling through 1000 rows, there are still only (4 + 1) * 2 = 10 items.
        Assert.Equal(10, view.Transform.Children[0].Children.Count);
        list.SetDataProvider(["one", "two", "three"]);
        GameLoop.Step();
        // Y points up, so rows have negative positions. Index 2 is in the first column of the
        // second row, which gives x = 0 and y = -200. The texts are sorted, because the order of
        // the items need not be that of the data.
        Assert.Equal(["index:0,x:0,y:-100,w:100,h:100", "index:1,x:100,y:-100,w:100,h:100", "index:2,x:0,y:-200,w:100,h:100"],
            items.Where(item => item.Object.Active).Select(item => $"{item.DRect}").Order());
        // "three" is at index 2, the last valid one, so this call succeeds, while index 3 is just
        // past the end.
        list.LocateRenderItemAtTarget("three", 0);
        Assert.Contains("Locate Index Error 3", Assert.Throws<ArgumentOutOfRangeException>(() => list.LocateRenderItemAtIndex(3, 0)).Message);
    });

    [Fact]
    public void Screen_ReceivesEventsUntilItCloses() => FreshClient.Run(static () =>
    {
        using var tester = new Tester();
        Headless.Start();
        Headless.Until(() => GameApp.bInitialed);
        var screen = GGUI.UIManager.Instance.Open<Listener>();
        Assert.Same(screen, Assert.Single(GGUI.UIManager.Instance.Mediators));
        var button = screen.Shown.Button;
        // The names of the events go into the same list as the screen's own callbacks, so a single
        // comparison covers their order across both.
        foreach (string message in (string[])[UITouchMsg.UITouchMsg_Down, UITouchMsg.UITouchMsg_Up, UITouchMsg.UITouchMsg_Click, UIButton.Clicked])
            button.AddEventListener(message, e => screen.Events.Add(e.Type!));
        GameLoop.Step();
        tester.Point(InputKind.PointerDown, 640, 110);
        tester.Point(InputKind.PointerUp, 640, 110);
        screen.Destory();
        // Closing twice must have no further effect: "unbound" is expected once.
        screen.Destory();
        Assert.Equal(["bound", "loaded", "UITouchMsg_Down", "UITouchMsg_Up", "event_button_click", "UITouchMsg_Click", "unbound"], screen.Events);
        Assert.Empty(GGUI.UIManager.Instance.Mediators);
        // The skin is checked only after another frame, which gives its removal time to take
        // effect.
        GameLoop.Step();
        Assert.False(button.Skin!.Alive);
    });

    [Fact]
    public void AnimationInASeparateFile_Plays() => FreshClient.Run(static () =>
    {
        using var tester = new Tester();
        Headless.Start();
        Headless.Until(() => GameApp.bInitialed);
        var greeting = GGUI.UIManager.Instance.Open<TestUIMediator>().view.GameObject.Skin!;
        Assert.False(greeting.Active);
        // The object starts hidden and is shown by the animation, so finding it active after 0.6
        // seconds proves that the animation from the other file was loaded and played.
        Headless.Frame(0.3);
        Headless.Frame(0.3);
        Assert.True(greeting.Active);
        Assert.Null(UIController.LoadAnimation("nowhere"));
        // The complete list is compared, so an error while loading the existing animation would
        // fail the test too.
        Assert.Equal(["Error load animation nowhere"], Headless.Errors);
    });

    [Fact]
    public void Outline_AddsShiftedCopies() => FreshClient.Run(static () =>
    {
        using var tester = new Tester();
        var shown = new SceneObject("Panel");
        shown.Add<Panel>();
        // The order of the components matters: effects change the vertices in the order in which
        // they were added. This recorder sees them without the outline, the second one with it.
        var before = shown.Add<VertexRecorder>();
        shown.Add<GKCircleOutline>();
        var after = shown.Add<VertexRecorder>();
        GameLoop.Step();
        Assert.NotEmpty(before.Corners);

        // There are 10 copies, and the original is drawn on top of them.
        Assert.Equal(11 * before.Corners.Length, after.Corners.Length);
        Assert.Equal(before.Corners, after.Corners[^before.Corners.Length..]);
        // The first copy is moved diagonally by a distance of 1.5, which is 1.5 / √2 ≈ 1.06 along
        // each axis.
        Assert.Equal(1.5f / MathF.Sqrt(2), after.Corners[0].Position.X - before.Corners[0].Position.X, 0.001f);
    });

    [Fact]
    public void Effects_ColourEachVertex() => FreshClient.Run(static () =>
    {
        // An alpha of 64 / 255 is 0x40, which the expected colours below must keep. This shows
        // that Override ignores the alpha of 0.2 in its own colour.
        var faint = Color.White.WithAlpha(64 / 255f);

        // The digits of the expected colours are alpha, blue, green and red.
        (MeshEffect Effect, Color Paint, uint UpperLeft, uint UpperRight, uint LowerLeft)[] cases =
        [
            (new GKBlendColor(), Color.White, 0xFF808080, 0xFF808080, 0xFF808080),
            (new GKBlendColor { BlendMode = GKBlendColor.BLEND_MODE.Additive }, new Color(0.8f, 0.2f, 0), 0xFF80B3FF, 0xFF80B3FF, 0xFF80B3FF),
            (new GKBlendColor { BlendMode = GKBlendColor.BLEND_MODE.Subtractive }, new Color(1, 0.4f, 0), 0xFF000080, 0xFF000080, 0xFF000080),
            (new GKBlendColor { BlendMode = GKBlendColor.BLEND_MODE.Override, Color = new Color(1, 0, 0, 0.2f) }, faint,
                0x400000FF, 0x400000FF, 0x400000FF),
            (new Gradient(), Color.Black, 0xFFFFFFFF, 0xFFFFFFFF, 0xFF000000),
            (new GradientColor(), faint, 0x400000FF, 0x40FF0000, 0x40000000),
        ];
        using var tester = new Tester();
        foreach (var (effect, paint, upperLeft, upperRight, lowerLeft) in cases)
        {
            var shown = new SceneObject("Panel");
            shown.Add<Panel>().Paint(paint);
            shown.Add(effect);
            var after = shown.Add<VertexRecorder>();
            GameLoop.Step();
            // Y points up, so the smallest x - y is the upper left corner, the largest x + y the
            // upper right and the smallest x + y the lower left. This works regardless of the
            // order of the vertices.
            uint[] colors =
            [
                after.Corners.MinBy(corner => corner.Position.X - corner.Position.Y).Color,
                after.Corners.MaxBy(corner => corner.Position.X + corner.Position.Y).Color,
                after.Corners.MinBy(corner => corner.Position.X + corner.Position.Y).Color,
            ];
            Assert.Equal([upperLeft, upperRight, lowerLeft], colors);
        }
    });

    [Fact]
    public void SpriteAnimation_PlaysInBothDirections() => FreshClient.Run(static () =>
    {
        using var tester = new Tester();
        var played = new SceneObject("Film").Add<GKUISpriteAnimation>();
        var image = played.Object.Get<Image>()!;
        played.SpriteFrames = [new UITexture(null), new UITexture(null), new UITexture(null)];
        Headless.Frame();
        Assert.Same(played.SpriteFrames[0], image.Texture);
        // Without a loop the animation stays on the last picture; with one, it returns to picture
        // 0.
        Assert.Equal("1 2 2 2", Watch(played.Rewind));
        played.Loop = true;
        Assert.Equal("1 2 0 1", Watch(played.Rewind));
        // The previous run ended at picture 1, yet playing in reverse is expected to begin with 2
        // after Stop, and to go from 0 back to 2.
        Assert.Equal("2 1 0 2", Watch(() =>
        {
            played.Stop();
            played.PlayReverse();
        }));

        // Starts the animation, then notes the index of the visible picture after each of four
        // frames. A frame of 0.21 seconds is long enough to move on by one picture.
        string Watch(Action begin)
        {
            begin();
            return string.Join(' ', Enumerable.Range(0, 4).Select(_ =>
            {
                Headless.Frame(0.21);
                return played.SpriteFrames.IndexOf(image.Texture!);
            }));
        }
    });

    [Fact]
    public void Panels_AreSortedByPriority() => FreshClient.Run(static () =>
    {
        using var tester = new Tester();
        var controller = new SceneObject("UIController").Add<UIController>();
        // Added out of order, so the sorted result cannot come from the order of the calls.
        foreach (int priority in (int[])[5, 1, 3])
            controller.AddUI((UIBase)new SceneObject($"{priority}").Add(new PlainPanel { priority = priority }));
        Assert.Equal(["1", "3", "5"], controller.Panels[0].Transform.Parent!.Children.Select(child => child.Object.Name));
        controller.ShowHUD(false, locked: true);
        // The HUD is locked in its hidden state, so this request without "locked" must have no
        // effect.
        controller.ShowHUD(true);
        Assert.False(controller.Transform.Children[0].Object.Active);

        // The second call with "locked" unlocks the HUD.
        controller.ShowHUD(true, locked: true);
        Assert.True(controller.Transform.Children[0].Object.Active);
        controller.CloseAllPanel();
        Assert.Empty(controller.Panels);

        // Panels with a single instance can be hidden instead of closed.
        Assert.Null(SinglePanel.Close());
        controller.AddUI((UIBase)new SceneObject("Only").Add(new SinglePanel()));
        SinglePanel.KeepInMemory = true;
        SinglePanel.Close();
        // The elements are evaluated from left to right: "active" is read while the panel is still
        // hidden, and only then does Open show it again. Swapping them would change the result.
        Assert.Equal((false, true), (SinglePanel.active, SinglePanel.Open() == SinglePanel.instance));
        Assert.Equal((true, "open close open"), (SinglePanel.active, string.Join(' ', SinglePanel.instance!.Events)));
        SinglePanel.KeepInMemory = false;
        // Opening with false closes the panel. As it is no longer kept in memory, the instance
        // must be gone.
        SinglePanel.Open(false);
        Assert.Null(SinglePanel.instance);
        // Group names ignore case, so both calls must return the same group.
        Assert.Same(controller.GetOrAddGroup("Notes"), controller.GetOrAddGroup("notes"));
    });

    [Fact]
    public void EventTrigger_ForwardsPointerAndFocusEvents() => FreshClient.Run(static () =>
    {
        using var tester = new Tester();
        var received = new List<string>();
        var shown = new SceneObject("Button").Add<Button>().Object;
        shown.Get<Area>()!.Place(Vector2.Zero, new Vector2(100));
        var listener = GKUIEventTriggerListener.Get(shown);
        listener.OnEnter = _ => received.Add("enter");
        listener.OnExit = _ => received.Add("exit");
        listener.OnDown = _ => received.Add("down");
        listener.OnUp = _ => received.Add("up");
        listener.OnClick = sceneObject => received.Add($"click {sceneObject.Name}");
        listener.OnDrag = _ => received.Add("drag");
        listener.OnSelectd = _ => received.Add("select");
        listener.OnUpdateSelect = _ => received.Add("selected");
        GameLoop.Step();
        tester.Point(InputKind.PointerMove, 50, 50);
        tester.Point(InputKind.PointerDown, 50, 50);
        tester.Point(InputKind.PointerUp, 50, 50);
        tester.Point(InputKind.PointerDown, 50, 50);
        tester.Point(InputKind.PointerMove, 60, 50);
        // The pointer leaves the button, which ends at x = 100, while it is pressed. The drag goes
        // on after "exit", and the release is still reported to the button, but without a click.
        tester.Point(InputKind.PointerMove, 300, 50);
        tester.Point(InputKind.PointerUp, 300, 50);
        Assert.Equal("enter down up click Button down drag exit drag up", string.Join(' ', received));
        received.Clear();
        shown.Get<Button>()!.Focus();
        // Each frame with the focus reports "selected" once, so two frames give two. The third
        // step follows the loss of the focus and adds nothing.
        GameLoop.Step();
        GameLoop.Step();
        Stage.Instance.Focus = null;
        GameLoop.Step();
        Assert.Equal("select selected selected", string.Join(' ', received));
    });

    [Fact]
    public void ClickOnATransparentObject_ReachesEverythingBelow() => FreshClient.Run(static () =>
    {
        using var tester = new Tester();
        int clicks = 0;
        // The buttons cover 0 to 300, 100 to 400 and 700 to 1000. The point at x = 200 lies in the
        // first two, which overlap, so two clicks are expected and the third button must stay
        // untouched.
        foreach (float x in (float[])[0, 100, 700])
        {
            var button = new SceneObject($"{x}").Add<Button>();
            button.Object.Get<Area>()!.Place(Vector2.Zero, new Vector2(300), new Vector2(x, 0));
            button.Clicked += () => clicks++;
        }
        // Created last, so it lies above the buttons and would receive the click itself if
        // GKUIPassEvent did not pass it on.
        var cover = new SceneObject("Cover");
        cover.Add<Panel>();
        cover.Add<GKUIPassEvent>();
        GameLoop.Step();
        tester.Point(InputKind.PointerDown, 200, 200);
        tester.Point(InputKind.PointerUp, 200, 200);
        Assert.Equal(2, clicks);
    });

    [Fact]
    public void LongOutput_LosesItsOldestLines() => FreshClient.Run(static () =>
    {
        // Needs neither a window nor the chat service, so the client is prepared without a Tester.
        Headless.Prepare();
        var lines = new SceneObject("Output").Add<UnconstrainedTextContainer>();
        var shown = lines.Object.Get<Output>()!;
        for (int i = 0; i < 499; i++)
            lines.AddText($"line {i:0000}\n");
        // A line has 10 characters, so 499 lines are 4990 characters and nothing is removed yet.
        Assert.StartsWith("line 0000\n", shown.Text);
        lines.AddText("line 0499\n");
        // The 500th line brings the text to 5000 characters. The first 71 lines are then dropped
        // at once, which leaves 4290 characters and room for many additions before the next cut.
        Assert.StartsWith("line 0071\n", shown.Text);
        Assert.EndsWith("line 0499\n", shown.Text);

        // Additions with many lines are limited too.
        string text = string.Concat(Enumerable.Repeat("a line\n", 200));
        for (int i = 0; i < 20; i++)
            lines.AddText(text);
        // An addition has 200 * 7 = 1400 characters, 28000 over all twenty. The lower limit makes
        // sure that a cut leaves at least as much text as the last addition had.
        Assert.InRange(shown.Text.Length, text.Length, 5000);
    });

    /// <summary>
    /// The directions are 45° apart, and begin to the right of the camera. 10° are added, because the facing between two
    /// directions is undefined.
    /// </summary>
    [Theory]
    [InlineData(FACEING_MODEL.FACING_MODEL_TWO, "RIGHT RIGHT RIGHT LEFT LEFT LEFT LEFT RIGHT")]
    [InlineData(FACEING_MODEL.FACING_MODEL_FOUR, "RIGHT DOWN DOWN LEFT LEFT UP UP RIGHT")]
    [InlineData(FACEING_MODEL.FACING_MODEL_SIX, "RIGHT DOWNRIGHT DOWNLEFT DOWNLEFT LEFT UPLEFT UPRIGHT UPRIGHT")]
    [InlineData(FACEING_MODEL.FACING_MODEL_EIGHT, "RIGHT DOWNRIGHT DOWN DOWNLEFT LEFT UPLEFT UP UPRIGHT")]
    public void Facing_DependsOnTheDirectionAndTheModel(FACEING_MODEL model, string directions) => Assert.Equal(
        directions,
        string.Join(' ', Enumerable.Range(0, 8).Select(direction => $"{UnitBase.FaceOf(direction * 45 + 10, model, 0)}"["FACING_".Length..])));

    /// <summary>
    /// Descends one level per name, starting below the screen. Single throws if a name is missing
    /// or occurs twice among the children, so a renamed widget fails here and not in a later check.
    /// </summary>
    static SceneObject Find(SceneObject screen, string path) => path.Split('/').Aggregate(screen, (parent, name) =>
        parent.Transform.Children.Single(child => child.Object.Name == name).Object);

    /// <summary>
    /// Sets the text directly instead of typing it, so no focus or key events are involved.
    /// </summary>
    static void Type(SceneObject screen, string field, string text) => Find(screen, field).Get<Field>()!.Text = text;

    static string Read(SceneObject screen, string output) => Find(screen, output).Get<Output>()!.Text;

    /// <summary>A window for test screens, with its own chat service.</summary>
    sealed class Tester : IDisposable
    {
        readonly ScriptedWindow window = new(1280, 720, new NullGpu());
        /// <summary>
        /// Field initialisers run before the constructor's body, so the folder is read before
        /// Headless.Prepare is called.
        /// </summary>
        readonly TestChatServer service = new(new Database(Path.Combine(Folders.Persistent, "chat")));

        public Tester()
        {
            Headless.Prepare();
            Screen.Open(window);
            Screen.TargetFrameRate = 0;
            // The service starts before its address is read, and the address is stored before Open
            // creates a client that needs it.
            service.Start();
            TestServices.ChatServers = [service.Url + "/proxy"];
            TestServices.RegisterPort = new Uri(service.Url).Port;
        }

        public SceneObject Open(string name)
        {
            var created = new SceneObject(name);
            created.Add<ChatClientDemo>();
            // This frame lets the new component build its panels, which Find expects to be there.
            GameLoop.Step();
            return created;
        }

        /// <summary>Clicks a button with the keyboard, because another screen can cover the button.</summary>
        public void Click(SceneObject screen, string button)
        {
            Find(screen, button).Get<Button>()!.Focus();
            window.Enqueue(new InputEvent(InputKind.KeyDown, Code: (int)Key.Enter));
            GameLoop.Step();
        }

        /// <summary>
        /// Queues one event and runs one frame, so successive events are handled in separate
        /// frames, as the expected order of events requires.
        /// </summary>
        public void Point(InputKind kind, float x, float y)
        {
            window.Enqueue(new InputEvent(kind, x, y, Code: 1, Clicks: 1));
            GameLoop.Step();
        }

        public void Dispose()
        {
            // The clients are removed while the screen and the service still exist, so none of
            // them outlives what it uses.
            World.Clear();
            Screen.Close();
            service.Dispose();
        }
    }

    sealed class PlainPanel : UIBase;

    sealed class SinglePanel : SingletonUIBase<SinglePanel>
    {
        public List<string> Events { get; } = [];

        public override void OnOpen() => Events.Add("open");

        public override void OnClose() => Events.Add("close");
    }

    sealed class Listener : UIMediator
    {
        /// <summary>
        /// Not assigned in this class: the view is filled in while the screen opens, and the test
        /// uses it directly afterwards.
        /// </summary>
        [View]
        public TestUIView Shown = null!;

        public List<string> Events { get; } = [];

        public override void bindComponent() => Events.Add("bound");

        public override void unbindComponent() => Events.Add("unbound");

        public override void OnLoadedCompleted(bool success_) => Events.Add(success_ ? "loaded" : "no template");
    }

    sealed class VertexRecorder : MeshEffect
    {
        public Vertex[] Corners { get; private set; } = [];

        /// <summary>
        /// Copies the vertices and leaves the list as it is. The copy is needed because effects
        /// added later change the same list.
        /// </summary>
        protected override void ModifyVertices(List<Vertex> list) => Corners = [.. list];
    }

    sealed class Row : DynamicInfinityItem
    {
        /// <summary>
        /// Draws nothing, since the test reads the item's data and position directly.
        /// </summary>
        protected override void OnRenderer() { }
    }
}
