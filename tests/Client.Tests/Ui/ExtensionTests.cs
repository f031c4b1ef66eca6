/*
 * Checks the extension functions for UI objects: enlarged copies, animations with callbacks, page
 * buttons, added children, red dots, pooling and coordinates. Most tests call Start for a client
 * with an empty page, put buttons on it with Add, and trigger an animation. Step then lets
 * simulated time pass before the result is compared, since callbacks and final values arrive only
 * while the loop runs.
 */
using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Ui;

namespace Game.Tests;

/// <summary>Functions that scripts use on UI objects.</summary>
public sealed class ExtensionTests
{
    const string Button = "ui://Common/Button";

    [Fact]
    public void EnlargedCopy_FollowsTheOriginalAndDisappearsWithIt() => FreshClient.Run(static () =>
    {
        var parent = Start();
        var button = Add(parent);
        var copy = button.ScaleBiggerUsingAgent(button, scale: 2, duration: 0.2f, delay: 0)!;
        // The button moves after the copy was made. The copy has to follow, with its position at
        // the button's centre.
        button.SetXY(300, 40);
        Step();
        Assert.Equal((parent, 2f, button.XY + button.Size / 2), (copy.Parent, copy.ScaleX, copy.XY));
        // The copy shrinks first and leaves the parent when that has finished, hence the step
        // before the check.
        copy.ScaleToOriginReturnAgent(0.2f);
        Step();
        Assert.Null(copy.Parent);

        var reusedCopy = button.ScaleBiggerUsingAgent(button, scale: 2, duration: 0.2f, delay: 0)!;
        Assert.Same(copy, reusedCopy);
        // This time nobody returns the copy; the end of its button has to remove it.
        button.Dispose();
        Step();
        Assert.Null(reusedCopy.Parent);
    });

    [Fact]
    public void MovedObject_ReportsWhenItHasArrived() => FreshClient.Run(static () =>
    {
        var parent = Start();
        var moved = new GImage();
        parent.AddChild(moved);
        int count = 0;
        moved.DoMove(() => count++, x: 10, y: 20, duration: 0.2f, delay: 0.1f);
        moved.DoScale(() => count++, scale: 3, duration: 0.2f, delay: 0);
        moved.TweenFillAmount(0.5f, duration: 0.2f);
        Step();
        // Two of the three animations have a callback, so the count is 2.
        Assert.Equal((2, new Vector2(10, 20), 3f, 0.5f), (count, moved.XY, moved.ScaleX, moved.FillAmount));
        // Being a child means being a direct one: the root is only the grandparent.
        Assert.Equal((true, false), (moved.IsChildOf(parent), moved.IsChildOf(GRoot.Instance)));
        Assert.Equal((true, false), (moved.IsOrExtends(typeof(GObject)), moved.IsOrExtends(typeof(GButton))));
    });

    [Fact]
    public void SeveralAnimations_FollowEachOther() => FreshClient.Run(static () =>
    {
        var button = Add(Start());
        List<float> scales = [];
        button.DoScale(() => scales.Add(button.ScaleX), scale: 2, duration: 0.2f, delay: 0);
        // Starts at 0.5 s, after the first has ended at 0.2 s. Both change the scale, and the
        // second must not cancel the first or its callback, which still sees 2.
        button.DoScale(() => scales.Add(button.ScaleX), scale: 1, duration: 0.2f, delay: 0.5f);
        Step();
        Assert.Equal([2, 1], scales);
    });

    [Fact]
    public void PageButtons_ScrollTheList() => FreshClient.Run(static () =>
    {
        var parent = Start();
        var list = new GList { Size = new Vector2(100, 200), DefaultItem = Button };
        var (previous, next) = (Add(parent), Add(parent));
        list.EnablePageButton(previous, next); // Does nothing, because the list can't be scrolled yet.
        list.SetOverflow(Overflow.Scroll);
        parent.AddChild(list);
        list.NumItems = 20;
        Step();
        list.EnablePageButton(previous, next);
        // A click scrolls by one page, the list's height of 200: from 0 to 200, to 400 and back to
        // 200.
        foreach (var (button, position) in new[] { (next, 200f), (next, 400f), (previous, 200f) })
        {
            button.FireClick();
            Step();
            Assert.Equal(position, list.ScrollPane!.PosY, 1f);
        }
    });

    [Fact]
    public void ComponentFunctions_AddObjectsAndRedDots() => FreshClient.Run(static () =>
    {
        var parent = Start();
        int clicks = 0;
        parent.AddButton(Button, "Go", 5, 6, _ => clicks++);
        parent.AddTextField("plain", 7, 8, fontSize: 20, Color.Black);
        parent.AddRichTextField("rich", 9, 10, fontSize: 20, Color.Black, _ => clicks++);
        ((GButton)parent.GetChildAt(0)).FireClick();
        Assert.Equal(
            ["Go <5, 6>", "plain <7, 8>", "rich <9, 10>"], parent.Children.Select(child => $"{child.Text} {child.XY}"));
        // The rich text has a callback for its links that also counts, but just the button was
        // clicked.
        Assert.Equal(1, clicks);

        // Hidden at first, so that Visible shows the effect of SetReddot.
        var dot = new GObject { Name = "Reddot_img1", Visible = false };
        parent.AddChild(dot);
        // The component has no second red dot.
        Assert.Equal((true, true, false), (parent.SetReddot(true), dot.Visible, parent.SetReddot(true, index: 2)));
    });

    [Fact]
    public void BlacklistedObject_SurvivesLowMemory() => FreshClient.Run(static () =>
    {
        var parent = Start();
        var (kept, dropped) = (Add(parent), Add(parent));
        // The mark belongs to the object and is set before it enters the pool. Low memory then
        // disposes the other button but spares this one.
        kept.SetPoolBlack();
        var pool = GameApp.Instance.FairyManager.objPool;
        Assert.True(pool.ReturnObject(kept) && pool.ReturnObject(dropped));
        GameApp.Instance.FairyManager.LowMemoryMode();
        Assert.Equal((false, true), (kept.Disposed, dropped.Disposed));
        Assert.Same(kept, pool.GetObject(Button));
        pool.ReturnObject(kept);
        // Disposed while the pool still holds it; clearing the pool must cope with that and end up
        // empty.
        kept.Dispose();
        pool.Clear();
        Assert.Equal(0, pool.Count);
    });

    /// <summary>
    /// Screen coordinates start at the bottom; those of windows start at the top of a page with 1280 x 720 units.
    /// </summary>
    [Fact]
    public void ScreenPosition_IsConvertedToWindowCoordinates() => FreshClient.Run(static () =>
    {
        (int Width, int Height, Vector2 Window)[] screens = [(1024, 768, new(640, 480)), (1920, 1080, new(640, 360))];
        // The page is scaled by the smaller ratio, and the other side gets longer. For 1024 x 768
        // that is 1024 / 1280 = 0.8, so the page is 768 / 0.8 = 960 units high and its centre lies
        // at 480. For 1920 x 1080 both ratios are 1.5, and the centre is at 360.
        foreach (var (width, height, window) in screens)
        {
            Screen.Open(new ScriptedWindow(width, height, new NullGpu()));
            GameLoop.Step();
            Assert.Equal(window, FairyUtils.ScreenPos2FuiPos(new Vector2(width, height) / 2));
        }
    });

    static GComponent Start()
    {
        Headless.Start(new GameApp());
        var parent = new GComponent { Size = new Vector2(1280, 720) };
        GRoot.Instance.AddChild(parent);
        return parent;
    }

    static GButton Add(GComponent parent) => (GButton)parent.AddChild(UIPackage.CreateObjectFromUrl(Button)!);

    /// <summary>Lets enough time pass to finish any animation.</summary>
    static void Step()
    {
        // Four steps of 0.3 s make 1.2 s, while the longest animation here, with its delay, takes
        // 0.7 s. A longer one would need more steps.
        for (int i = 0; i < 4; i++)
        {
            Headless.Step(0.3);
        }
    }
}
