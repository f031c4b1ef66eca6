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

/// <summary>Somebody at the whole game, who sees its windows and has a mouse and a keyboard.</summary>
sealed class GameDriver : IDisposable
{
    /// <summary>A machine may be slow and busy: only what never comes takes as long as this.</summary>
    static readonly TimeSpan patience = TimeSpan.FromMinutes(2);

    /// <summary>What the game has said of itself.</summary>
    static readonly ConcurrentQueue<(LogLevel Level, string Line)> log = new();

    readonly ScriptedWindow window = new(1280, 720, new NullGpu());

    public GameDriver(string loginService)
    {
        Log.Written += static (level, line) => log.Enqueue((level, line));
        Screen.Open(window);
        LoginServices.Public = loginService;
        ServerManager.Instance.TimeOut = patience;
        GameStart.RegisterScene();
        SceneLoader.Load(GameStart.SceneName);
    }

    /// <summary>Starts the game and makes an account at the service that the test has named.</summary>
    public static GameDriver SignUp()
    {
        var player = new GameDriver((string)AppContext.GetData("service")!);
        player.Type("name", "wren");
        player.Type("password", "secret");
        player.Type("again", "secret");
        player.Click("signUp");
        return player;
    }

    /// <summary>Starts the game elsewhere, and logs in with that account.</summary>
    public static GameDriver LogIn()
    {
        var player = new GameDriver((string)AppContext.GetData("service")!);
        player.Click("regular");
        player.Type("name", "wren "); // he doesn't see the blank either
        player.Type("password", "secret");
        player.Click("enter");
        return player;
    }

    /// <summary>Chooses where to live, makes a role and sets out.</summary>
    /// <param name="changed">What of its look isn't left as it is.</param>
    public void CreateCharacter(params ReadOnlySpan<string> changed)
    {
        ClickFirst("servers");
        AwaitVisible("create");
        foreach (string choice in changed)
            ChooseNext(choice);
        Type("name", "Wren");
        Click("create");
        Until(() => GameApp.Instance.UnitManager.Self is { BLoadSkinComplete: true });

        // He is greeted with a story, and then shown where he reads what to do.
        Click("skip");
        AwaitVisible("right");
        Until(() =>
        {
            // Clicks count as soon as he can have noticed it.
            Click("right");
            GameLoop.Step();
            return Find("right") == null;
        });
        AwaitWorld();
    }

    /// <summary>All that has gone wrong so far.</summary>
    public static IEnumerable<string> Errors => log.Where(static one => one.Level == LogLevel.Error).Select(static one => one.Line);

    /// <summary>Where the player's figure stands.</summary>
    public static Vector3 Position => GameApp.Instance.UnitManager.Self!.Skin!.Position;

    /// <summary>What the player's figure wears, and the colour of its hair.</summary>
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

    /// <summary>The titles in a list that can be seen.</summary>
    public static string[] Rows(string list) =>
        Find(list) is GList { Children: var rows } ? [.. rows.Select(row => ((GComponent)row).GetChild("title")!.Text)] : [];

    public void Click(string name)
    {
        AwaitVisible(name);
        Click(Find(name)!);
    }

    /// <summary>Goes on to the next of several things to choose from.</summary>
    public void ChooseNext(string choice)
    {
        AwaitVisible(choice);
        Click(((GComponent)Find(choice)!).GetChild("next")!);
    }

    /// <summary>Chooses the first line of a list.</summary>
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

    /// <summary>Wherever his letters go.</summary>
    public void EnterText(string text) => Send(new InputEvent(InputKind.Text, Text: text));

    public void PointAt(Vector2 place) => Send(new InputEvent(InputKind.PointerMove, place.X, place.Y));

    /// <param name="to">Where he lets go.</param>
    /// <param name="clicks">How many in a row.</param>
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
        // What has just appeared finds its place in the next frame.
        GameLoop.Step();
        var middle = target.LocalToGlobal(target.Size / 2);
        Drag(middle, middle);
    }

    void Send(InputEvent what)
    {
        window.Enqueue(what);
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

    /// <summary>Closes the game.</summary>
    public void Dispose()
    {
        World.Clear();
        Screen.Close();
    }

    public static void Until(Func<bool> condition, [CallerArgumentExpression(nameof(condition))] string what = "")
    {
        long start = Stopwatch.GetTimestamp();
        while (!condition())
        {
            if (Stopwatch.GetElapsedTime(start) > patience)
            {
                Assert.Fail($"Never came true: {what}\nwindows: {string.Join(' ', GRoot.Instance.Children.Select(static one => one.Name))}\n"
                    + $"said last: {string.Join('\n', log.TakeLast(40))}");
            }
            GameLoop.Step();
        }
    }

    /// <summary>Something with that name that can be seen; what lies on top comes first.</summary>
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
