using System.Collections.Concurrent;
using System.Diagnostics;
using System.Numerics;
using System.Runtime.CompilerServices;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;
using Game;
using InputEvent = Engine.Display.InputEvent;

namespace Play.Tests;

/// <summary>Plays the whole game with mouse and keyboard.</summary>
sealed class GameDriver : IDisposable
{
    /// <summary>How long to wait for something before the test fails. Slow computers need much time.</summary>
    static readonly TimeSpan timeout = TimeSpan.FromMinutes(2);

    /// <summary>The game's log.</summary>
    static readonly ConcurrentQueue<(LogLevel Level, string Line)> log = new();

    readonly ScriptedWindow window = new(1280, 720, new NullGpu());

    public GameDriver(string loginService)
    {
        Log.Written += static (level, line) => log.Enqueue((level, line));
        Screen.Open(window);
        LoginServices.Public = loginService;
        ServerManager.Instance.TimeOut = timeout;
        GameStart.RegisterScene();
        SceneLoader.Load(GameStart.SceneName);
    }

    /// <summary>Starts the game and creates an account. The test must have set the login service's URL in the AppContext.</summary>
    public static GameDriver SignUp()
    {
        var player = new GameDriver((string)AppContext.GetData("service")!);
        player.Type("name", "wren");
        player.Type("password", "secret");
        player.Type("again", "secret");
        player.Click("signUp");
        return player;
    }

    /// <summary>Starts the game and logs in with the same account.</summary>
    public static GameDriver LogIn()
    {
        var player = new GameDriver((string)AppContext.GetData("service")!);
        player.Click("regular"); // for players who have an account
        player.Type("name", "wren "); // players don't notice a space at the end
        player.Type("password", "secret");
        player.Click("enter");
        return player;
    }

    /// <summary>Chooses a server, creates a character and enters the game.</summary>
    /// <param name="changed">The parts of the character's appearance to change.</param>
    public void CreateCharacter(params ReadOnlySpan<string> changed)
    {
        ClickFirst("servers");
        AwaitVisible("create");
        foreach (string choice in changed)
            ChooseNext(choice);
        Type("name", "Wren");
        Click("create");
        Until(() => GameApp.Instance.UnitManager.Self is { BLoadSkinComplete: true });

        // A story welcomes new players. Then the game explains the list of quests.
        Click("skip");
        AwaitVisible("words");
        Until(() =>
        {
            // The game may ignore the first clicks.
            Click("words");
            GameLoop.Step();
            return Find("words") == null;
        });
        AwaitWorld();
    }

    /// <summary>All errors in the log.</summary>
    public static IEnumerable<string> Errors => log.Where(static message => message.Level == LogLevel.Error).Select(static message => message.Line);

    /// <summary>The position of the player's character.</summary>
    public static Vector3 Position => GameApp.Instance.UnitManager.Self!.Skin!.Position;

    /// <summary>The clothes and the hair colour of the player's character.</summary>
    public static string Appearance
    {
        get
        {
            var figure = GameApp.Instance.UnitManager.Self!.Skin!.WexaAnimRender!;
            return string.Join(' ', figure.OverrideBuild.Order()) + " " + figure.OverSymbolsColor["hair"];
        }
    }

    public static void AwaitWorld()
    {
        AwaitVisible("menu");
        Until(() => GameApp.Instance.UnitManager.Self is { BLoadSkinComplete: true });
    }

    public static void AwaitVisible(string name) => Until(() => Find(name) != null, name);

    public static void AwaitHidden(string name) => Until(() => Find(name) == null, name);

    /// <summary>The visible titles in a list.</summary>
    public static string[] Rows(string list) =>
        Find(list) is GList { Children: var rows } ? [.. rows.Select(row => ((GComponent)row).GetChild("title")!.Text)] : [];

    public void Click(string name)
    {
        AwaitVisible(name);
        Click(Find(name)!);
    }

    /// <summary>Selects the next option of a choice.</summary>
    public void ChooseNext(string choice)
    {
        AwaitVisible(choice);
        Click(((GComponent)Find(choice)!).GetChild("next")!);
    }

    /// <summary>Clicks on the first row of a list.</summary>
    public void ClickFirst(string list)
    {
        Until(() => Find(list) is GList { Children.Count: > 0 }, list);
        Click(((GList)Find(list)!).Children[0]);
    }

    public void Type(string field, string text)
    {
        Click(field);
        EnterText(text);
    }

    /// <summary>Types a text, wherever the focus is.</summary>
    public void EnterText(string text) => Send(new InputEvent(InputKind.Text, Text: text));

    public void PointAt(Vector2 position) => Send(new InputEvent(InputKind.PointerMove, position.X, position.Y));

    /// <param name="to">Where the mouse button is released.</param>
    /// <param name="clicks">2 for a double click.</param>
    public void Drag(Vector2 from, Vector2 to, int clicks = 1)
    {
        for (int click = 1; click <= clicks; click++)
        {
            PointAt(from);
            Send(new InputEvent(InputKind.PointerDown, from.X, from.Y, Code: 1, Clicks: click));
            PointAt(to);
            Send(new InputEvent(InputKind.PointerUp, to.X, to.Y, Code: 1));
        }
    }

    public void Resize(Vector2 size) => Send(new InputEvent(InputKind.Resize, size.X, size.Y));

    void Click(GObject target)
    {
        // New objects get their position in the next frame.
        GameLoop.Step();
        var middle = target.LocalToGlobal(target.Size / 2);
        Drag(middle, middle);
    }

    void Send(InputEvent input)
    {
        window.Enqueue(input);
        GameLoop.Step();
    }

    public void Press(Key key) => HoldUntil(key, static () => true);

    public void HoldUntil(Key key, Func<bool> condition)
    {
        window.Enqueue(new InputEvent(InputKind.KeyDown, Code: (int)key));
        Until(condition);
        window.Enqueue(new InputEvent(InputKind.KeyUp, Code: (int)key));
        GameLoop.Step();
    }

    public void Dispose()
    {
        World.Clear();
        Screen.Close();
    }

    public static void Until(Func<bool> condition, [CallerArgumentExpression(nameof(condition))] string description = "")
    {
        long start = Stopwatch.GetTimestamp();
        while (!condition())
        {
            if (Stopwatch.GetElapsedTime(start) > timeout)
            {
                string windows = string.Join(' ', GRoot.Instance.Children.Select(static child => child.Name));
                Assert.Fail($"Timeout while waiting for: {description}\nOpen windows: {windows}\n"
                    + $"The end of the log:\n{string.Join('\n', log.TakeLast(40))}");
            }
            GameLoop.Step();
        }
    }

    /// <summary>Returns the visible object with this name. If there are several, it returns the top one.</summary>
    static GObject? Find(string name) => Find(GRoot.Instance, name);

    static GObject? Find(GComponent inside, string name)
    {
        foreach (var child in inside.Children.Reverse())
        {
            if (!child.Visible || !child.OnStage)
                continue;
            if (child.Name == name)
                return child;
            if (child is GComponent deeper && Find(deeper, name) is { } found)
                return found;
        }
        return null;
    }
}
