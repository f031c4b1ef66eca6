/*
 * Feeds the game random input and checks that it logs no errors and can still be played. Each of
 * three rounds draws up to 60 actions from its own seed, with DoRandomAction choosing among keys,
 * texts, window sizes and the pointer. CheckIsPlayable then closes the windows, walks and opens
 * the bag, which also leaves a usable state for the next round. All rounds share one client and
 * one character.
 */
using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Ui;
using Game;
using Game.Tests;
using Servers;

namespace Play.Tests;

/// <summary>Random clicks, drags, keys and texts on everything that is visible.</summary>
public sealed class RandomInputTests : IDisposable
{
    /// <summary>
    /// Escape is listed twice and so makes up 2 of the 15 picks, which closes windows more often.
    /// </summary>
    static readonly Key[] keys =
    [
        Key.B, Key.C, Key.J, Key.M, Key.O, Key.T, Key.L, Key.U, Key.Digit4, Key.Enter, Key.Escape, Key.Escape, Key.Backspace, Key.Left, Key.Down,
    ];

    static readonly string[] words = ["hello", "0", "-1", "über Fuß", "你好", "😀", "[b]", "{0} #STR0# %s", new('W', 300)];

    /// <summary>
    /// The first size is the one the game starts with, and CheckIsPlayable goes back to it.
    /// </summary>
    static readonly Vector2[] sizes = [new(1280, 720), new(800, 600), new(2560, 1080), new(900, 1400)];

    /// <summary>The names of buttons that leave the game or the room, which takes too long.</summary>
    static readonly string[] exits = ["ways", "home", "board"];

    readonly string folder = Directory.CreateTempSubdirectory("world-").FullName;

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Fact]
    public void RandomInput_LeavesTheGamePlayable()
    {
        using var world = new LocalWorld(folder);
        AppContext.SetData("service", world.Login.Url);
        FreshClient.Run(static () =>
        {
            var actions = new List<string>();
            using var player = GameDriver.SignUp();
            player.CreateCharacter();
            for (int seed = 1; seed <= 3; seed++)
            {
                // A fixed seed repeats the same draws in each run.
                var chance = new Random(seed);
                actions.Clear();
                // Stops at the first error, so the last actions in the failure message are those
                // that led to it.
                for (int action = 0; action < 60 && !GameDriver.Errors.Any(); action++)
                    actions.Add(DoRandomAction(player, chance));
                CheckIsPlayable(player);
                Assert.False(GameDriver.Errors.Any(), $"{string.Join('\n', GameDriver.Errors)}\nafter {string.Join(", ", actions.TakeLast(8))}");
            }
        });
    }

    /// <returns>A description of the action.</returns>
    static string DoRandomAction(GameDriver player, Random chance)
    {
        // Keys, texts and sizes get one draw in ten each. The other seven fall through to the
        // pointer below.
        switch (chance.Next(10))
        {
            case 0:
                var key = Any(keys);
                player.Press(key);
                return $"{key}";
            case 1:
                string text = Any(words);
                player.EnterText(text);
                return $"\"{text}\"";
            case 2:
                var size = Any(sizes);
                player.Resize(size);
                return $"{size}";
        }
        var clickable = Clickable(GRoot.Instance).ToArray();
        var (target, dropTarget) = (Any(clickable), Any(clickable));
        // Another object may cover the chosen one. Pointing first shows what the click would
        // really hit, so exits are recognised by that.
        player.PointAt(Middle(target));
        string targetName = NameOfTarget();
        // Looks for the exit names anywhere in the dotted path, so a part inside such a button
        // counts too.
        if (exits.Any(targetName.Contains))
            return "nothing";
        bool drags = chance.Next(6) == 0;
        // The upper bound of Next is exclusive, so this gives a single or a double click.
        player.Drag(Middle(target), Middle(drags ? dropTarget : target), clicks: chance.Next(1, 3));
        return drags ? $"{targetName} to {NameOfTarget()}" : targetName;

        T Any<T>(T[] choices) => choices[chance.Next(choices.Length)];
    }

    /// <summary>Checks that the player can still close all windows, walk and open the bag.</summary>
    static void CheckIsPlayable(GameDriver player)
    {
        player.Resize(sizes[0]);
        CloseWindows();
        // A focused text field could take the keys meant for walking and for the bag.
        Stage.Instance.Focus = null;
        var start = GameDriver.Position;
        GameDriver.Until(() =>
        {
            // An obstacle in front of the player blocks one of the directions completely.
            player.Press(Key.D);
            player.Press(Key.W);
            // Measured from the starting point, so the short steps of many presses add up.
            return Vector3.Distance(GameDriver.Position, start) > 0.1f;
        });
        player.Press(Key.B);
        GameDriver.Until(static () => TopWindow() == "BagWnd");
        CloseWindows();

        void CloseWindows() => GameDriver.Until(() =>
        {
            if (TopWindow() != "")
                player.Press(Key.Escape);
            return TopWindow() == "";
        });
    }

    /// <summary>Returns the name of the top window. Empty if there is only the main window.</summary>
    static string TopWindow() => (string)LuaInstance.luaEnv.Run("local wnd = uiMgr:TopWindow() return wnd and wnd.name or ''")[0]!;

    /// <summary>
    /// Filters before descending, so the contents of a hidden container are left out as well.
    /// Containers are searched at any depth, but only buttons, text inputs and sliders are
    /// returned.
    /// </summary>
    static IEnumerable<GObject> Clickable(GComponent inside) => inside.Children
        .Where(static child => child.Visible && child.OnStage)
        .SelectMany(static child => (child is GComponent deeper ? Clickable(deeper) : []).Concat(child is GButton or GTextInput or GSlider ? [child] : []));

    static Vector2 Middle(GObject target) => target.LocalToGlobal(target.Size / 2);

    /// <summary>Returns the names of the object under the pointer and its parents.</summary>
    static string NameOfTarget()
    {
        var names = new List<string>();
        for (var above = Stage.Instance.Pointer.Target; above != null; above = above.BubblesTo)
        {
            // Inserting at the front puts the outermost name first, so a button "close" in
            // "BagWnd" ends in "BagWnd.close". Objects without a name are skipped.
            if (above is GObject { Name: var name and not "" })
                names.Insert(0, name);
        }
        return string.Join('.', names);
    }
}
