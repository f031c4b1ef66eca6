/*
 * Tests lists, scrolling, controllers, transitions, events, tooltips and packages of the user
 * interface in a simulated window. Most tests open the window of the test package, change a
 * property or send pointer input, run some frames with the helpers inherited from UITest, and then
 * check the objects. Animations and meshes progress only with frames, so the number of frames
 * before an assertion matters. Tooltip settings, translations and added packages are shared by the
 * whole interface, so the tests that change them put them back at the end.
 */
using System.Numerics;
using System.Xml.Linq;
using Engine.Display;
using Engine.Graphics;
using Engine.Ui;
using RawInput = Engine.Display.InputEvent;

namespace Engine.Tests.Ui;

public sealed class ComponentTests : UITest
{
    [Fact]
    public void VirtualList_CreatesObjectsOnlyForVisibleItems() => Run(() =>
    {
        var list = (GList)Open().ContentPane!.GetChild("list")!;
        int filled = 0;
        list.ItemRenderer = (index, item) =>
        {
            filled++;
            item.Text = $"{index}";
        };
        list.SetVirtual();
        list.NumItems = 10_000;
        Frame();
        int objectsBefore = DisplayObject.Living;
        // Each item is 40 high, and the scrollable height covers all of them although only a few
        // have objects.
        Assert.Equal(10_000 * 40, list.ScrollPane!.ContentHeight);
        // Each step skips 20 items. The last position, 500 * 800 = 400,000, is the full height of
        // the content, so it's limited to the end of the list, where the last child shows item
        // 9999.
        for (int step = 1; step <= 500; step++)
        {
            list.ScrollPane.PosY = step * 800;
            Frame();
        }
        Assert.Equal("9999", list.GetChildAt(list.ChildCount - 1).Text);
        Assert.InRange(DisplayObject.Living, objectsBefore, objectsBefore + 20);
        // At least one item is filled per step, but on average no more than about ten, so the
        // items that are skipped over are not filled.
        Assert.InRange(filled, 500, 5000);

        list.ScrollToView(17);
        // Only visible items have children, so the index of an item must be converted to that of
        // its child. Scrolling takes effect at once, without a frame.
        Assert.Equal("17", list.GetChildAt(list.ItemIndexToChildIndex(17)).Text);
        object? clicked = null;
        list.OnClickItem.Add(context => clicked = context.Data);
        Frame();
        Click(list.GetChildAt(list.ItemIndexToChildIndex(17)));
        Assert.Equal(17, list.SelectedIndex);
        // The event carries the clicked object, not its index.
        Assert.Equal("17", (clicked as GObject)?.Text);
        list.RefreshVirtualList();
        Assert.Equal(17, list.SelectedIndex);
    });

    /// <summary>A mesh that was filled while its texture was missing is empty, so it must be filled again.</summary>
    [Fact]
    public void ReloadedTexture_RefillsTheMesh() => Run(() =>
    {
        var image = new MeshProbe { Size = new Vector2(10), Texture = new UITexture(White()) };
        Stage.Instance.AddChild(image);
        Frame();
        Assert.Equal(4, image.VertexCount);
        // Destroys only the texture of the graphics device, while the UITexture that the image
        // refers to lives on.
        image.Texture.Native!.Dispose();
        image.MarkMeshDirty();
        Frame();
        Assert.Equal(0, image.VertexCount);
        // Reloading has to mark the mesh as outdated by itself, since the test doesn't do so this
        // time.
        image.Texture.Reload(White());
        Frame();
        Assert.Equal(4, image.VertexCount);

        static Texture White() => Screen.Gpu.CreateTexture(1, 1, TextureKind.Color, TextureWrap.Clamp, smooth: false, [255, 255, 255, 255]);
    });

    [Fact]
    public void RemovedItems_AreDeselected() => Run(() =>
    {
        var list = (GList)Open().ContentPane!.GetChild("list")!;
        list.SelectionMode = SelectionMode.Multiple;
        list.NumItems = 5;
        Frame();
        Click(list.GetChildAt(0));
        Click(list.GetChildAt(1));
        // In this mode, a click toggles an item. The second click on item 0 deselects it, which
        // leaves 1, and 4 is then added by code.
        Click(list.GetChildAt(0));
        list.AddSelection(4);
        Assert.Equal([1, 4], list.GetSelection());
        Assert.True(((GButton)list.GetChildAt(4)).Selected);
        // Items 3 and 4 disappear, and the selection of 4 must go with them.
        list.NumItems = 3;
        Assert.Equal([1], list.GetSelection());
        list.RemoveChildrenToPool();
        Assert.Equal(-1, list.SelectedIndex);
    });

    [Fact]
    public void ScrollPane_FollowsWheelAndDragAndSpringsBack() => Run(() =>
    {
        var list = (GList)Open().ContentPane!.GetChild("list")!;
        list.NumItems = 20;
        Frame();
        var pane = list.ScrollPane!;
        var at = list.LocalToGlobal(new Vector2(50, 150));
        // The wheel has no position of its own here, so the pointer is first moved over the list.
        Send(InputKind.PointerMove, at);
        SimulatedWindow.Enqueue(new RawInput(InputKind.Wheel, Y: -1));
        Frame(30);
        Assert.Equal(pane.ScrollStep, pane.PosY, 0.5f);

        int clicks = 0;
        list.OnClickItem.Add(_ => clicks++);
        Send(InputKind.PointerDown, at);
        // The list is at its top, so dragging it down by 300 pulls it beyond its start, to a
        // negative position.
        for (int i = 1; i <= 10; i++)
            Send(InputKind.PointerMove, at + new Vector2(0, i * 30));
        Assert.True(pane.PosY < 0);
        Send(InputKind.PointerUp, at + new Vector2(0, 300));
        Frame(90);
        // After the release, the list returns to its start, and the drag must not count as a click
        // on an item.
        Assert.Equal((0f, 0), (pane.PosY, clicks));

        // A click stops the gliding list, and the wheel continues from there.
        Flick();
        Click(list);
        float stopped = pane.PosY;
        Frame(30);
        Assert.Equal(stopped, pane.PosY);
        SimulatedWindow.Enqueue(new RawInput(InputKind.Wheel, Y: -1));
        Frame(30);
        Assert.Equal(stopped + pane.ScrollStep, pane.PosY, 0.5f);

        // The list becomes shorter while it glides.
        Flick();
        // Three items are only 120 high, which leaves nothing to scroll, so the gliding has to end
        // at the top.
        list.NumItems = 3;
        Frame(30);
        Assert.Equal(0, pane.PosY);

        // Drags the list up by 120 in quick moves and lets go. After only two frames, it's still
        // gliding.
        void Flick()
        {
            Send(InputKind.PointerDown, at);
            for (int i = 1; i <= 6; i++)
                Send(InputKind.PointerMove, at - new Vector2(0, i * 20));
            Send(InputKind.PointerUp, at - new Vector2(0, 120));
            Frame(2);
        }
    });

    [Fact]
    public void SelectedPage_AppliesItsGears() => Run(() =>
    {
        var pane = Open().ContentPane!;
        var hint = pane.GetChild("hint")!;
        pane.GetController("page")!.SelectedPage = "two";
        Frame(30);
        Assert.Equal("second", hint.Text);
        // The text changes at once, but the alpha is still on its way from 1 to 0.5 after 30
        // frames.
        Assert.InRange(hint.Alpha, 0.51f, 0.99f);
        Frame(60);
        Assert.Equal(0.5f, hint.Alpha);
        pane.GetController("page")!.SelectedIndex = 0;
        Assert.Equal("first", hint.Text);
    });

    /// <summary>For example, selected rows of lists that are filled again must not blink.</summary>
    [Fact]
    public void PageOfANewObject_AppearsWithoutAnAnimation() => Run(() =>
    {
        var pane = (GComponent)UIPackage.CreateObject("Test", "Wnd")!;
        GRoot.Instance.AddChild(pane);
        pane.GetController("page")!.SelectedPage = "two";
        // There was no frame in between, so an animation would still show the old alpha.
        Assert.Equal(0.5f, pane.GetChild("hint")!.Alpha);
    });

    [Fact]
    public void Transition_MovesObjectsAndCallsItsHook() => Run(() =>
    {
        var pane = Open().ContentPane!;
        var received = new List<string>();
        var slide = pane.GetTransition("slide")!;
        slide.SetHook("half", () => received.Add("half"));
        slide.Play(() => received.Add("end"));
        // Five frames of 0.05 make 0.25 seconds. After six more, at 0.55, the button is back at
        // its place, and the whole transition ends by 0.65.
        Frame(5, seconds: 0.05);
        Assert.Equal(140, pane.GetChild("ok")!.X, 1f);
        Frame(6, seconds: 0.05);
        Assert.Equal(Vector2.Zero, pane.GetChild("ok")!.XY);

        // The transition hasn't ended yet, because the field fades in twice.
        Assert.Equal(["half"], received);
        Frame(2, seconds: 0.05);
        Assert.Equal(["half", "end"], received);

        slide.Play();
        Frame();
        // Stopped after a single frame, the button must jump to the end of its path instead of
        // staying where it is.
        slide.Stop(setToComplete: true);
        Assert.Equal(Vector2.Zero, pane.GetChild("ok")!.XY);
    });

    /// <summary>
    /// The parent grows from 100 to 200, and the child starts at (50, 10) with a size of 50. Right
    /// and Bottom move it by the full 100, Center by half of that, and Width adds 100 to its width.
    /// In percent, values grow in proportion instead: 50 * 2 = 100 for Left and Width.
    /// </summary>
    [Theory]
    [InlineData(RelationType.Right, false, 150, 10, 50, 50)]
    [InlineData(RelationType.Center, false, 100, 10, 50, 50)]
    [InlineData(RelationType.Width, false, 50, 10, 150, 50)]
    [InlineData(RelationType.Bottom, false, 50, 110, 50, 50)]
    [InlineData(RelationType.Left, true, 100, 10, 50, 50)]
    [InlineData(RelationType.Width, true, 50, 10, 100, 50)]
    public void RelatedObject_FollowsTheSizeOfItsParent(
        RelationType type, bool percent, float x, float y, float width, float height) => Run(() =>
    {
        using var parent = new GComponent { Size = new Vector2(100, 100) };
        var child = new GObject { XY = new Vector2(50, 10), Size = new Vector2(50, 50) };
        parent.AddChild(child);
        child.AddRelation(parent, type, percent);
        parent.Size = new Vector2(200, 200);
        Assert.Equal(new Rect(x, y, width, height), new Rect(child.X, child.Y, child.Width, child.Height));
    });

    [Fact]
    public void BubblingEvent_EndsWhereItIsStopped() => Run(() =>
    {
        var pane = Open().ContentPane!;
        var received = new List<string>();
        var ok = pane.GetChild("ok")!;
        ok.On("custom").Add(_ => received.Add("ok"));
        pane.On("custom").Add(context =>
        {
            received.Add("pane");
            context.StopPropagation();
            context.PreventDefault();
        });
        GRoot.Instance.On("custom").Add(_ => received.Add("root"));
        // The result is false because a listener prevented the default. The root hears nothing,
        // since the pane stopped the event on its way up.
        Assert.False(ok.Bubble("custom"));
        // Dispatch calls only the listeners of the object itself, so nobody prevents the default.
        Assert.True(ok.Dispatch("custom"));
        Assert.Equal(["ok", "pane", "ok"], received);
    });

    [Fact]
    public void Tooltip_DisappearsWithItsObjectAndBehindPopups() => Run(() =>
    {
        UISettings.TooltipsWindow = "ui://Test/Line";
        var window = Open();
        var ok = window.ContentPane!.GetChild("ok")!;
        ok.Tooltips = "Yes";
        PointAt(ok);
        Assert.Equal(["Yes"], Tooltips());
        // Clearing the text removes a visible tooltip at once, without a frame.
        ok.Tooltips = "";
        Assert.Empty(Tooltips());
        PointAt(ok);
        Assert.Empty(Tooltips());
        ok.Tooltips = "No";
        PointAt(ok);
        Assert.Equal(["No"], Tooltips());

        // For example, because a list is filled again and the row shows something else.
        ok.Tooltips = "Maybe";
        Assert.Equal(["Maybe"], Tooltips());
        var menu = new GComponent();
        GRoot.Instance.ShowPopup(menu, ok);
        Assert.Empty(Tooltips());
        // The open popup belongs to this object, but the object itself is behind it, so pointing
        // at it must not bring the tooltip back.
        PointAt(ok);
        Assert.Empty(Tooltips());
        GRoot.Instance.HidePopup(menu);
        PointAt(ok);
        Assert.Equal(["Maybe"], Tooltips());
        window.Dispose();
        Frame();
        Assert.Empty(Tooltips());
        UISettings.TooltipsWindow = "";

        // Goes to the corner of the screen first, so that the pointer enters the object anew even
        // if it was there already. The 30 frames give the tooltip time to appear.
        static void PointAt(GObject part)
        {
            Send(InputKind.PointerMove, Vector2.Zero);
            Send(InputKind.PointerMove, part.LocalToGlobal(part.Size / 2));
            Frame(30);
        }

        // Tooltips are found by their type, as labels directly below the root.
        static IEnumerable<string> Tooltips() => GRoot.Instance.Children.OfType<GLabel>().Select(hint => hint.Text);
    });

    [Fact]
    public void ObjectThatCapturedThePointer_ReceivesEachMoveOnce() => Run(() =>
    {
        var pane = Open().ContentPane!;
        var ok = pane.GetChild("ok")!;
        var received = new List<string>();
        ok.OnTouchBegin.Add(context => context.CaptureTouch());
        ok.On(UIEvent.TouchMove).Add(_ => received.Add("ok"));
        pane.On(UIEvent.TouchMove).Add(_ => received.Add("pane"));
        var at = ok.LocalToGlobal(ok.Size / 2);
        Send(InputKind.PointerMove, at);
        Send(InputKind.PointerDown, at);
        // Forgets the move to the button, which came before the capture.
        received.Clear();
        Send(InputKind.PointerMove, at + Vector2.One);
        var outsideThePane = new Vector2(1270, 710);
        Send(InputKind.PointerMove, outsideThePane);
        // The first move is over the button, which is both hit and capturing but hears it once,
        // and it bubbles to the pane. The second is outside the pane, so only the button hears it,
        // because of the capture.
        Assert.Equal(["ok", "pane", "ok"], received);
    });

    [Fact]
    public void TranslatedTexts_ReplaceThoseOfThePackage() => Run(() =>
    {
        var old = Open().ContentPane!;
        UIStrings.SetSource("<resources><string name='Test/Wnd/hint.text'>zuerst</string></resources>");
        // A text that can't be read leaves the previous translations in place.
        UIStrings.SetSource("<broken");
        // Objects that already exist change only through this call, while new ones are translated
        // when they are created.
        UIStrings.Translate(GRoot.Instance);
        Assert.Equal("zuerst", old.GetChild("hint")!.Text);
        Assert.Equal("zuerst", Open().ContentPane!.GetChild("hint")!.Text);
        UIStrings.SetSource(null);
        Assert.Equal("first", Open().ContentPane!.GetChild("hint")!.Text);
    });

    /// <summary>In painting mode, an object is first drawn to a texture. The test and the blur both request that.</summary>
    [Fact]
    public void PaintingMode_EndsWithTheLastRequest() => Run(() =>
    {
        // Tells this request apart from that of the blur, so that each can end without the other.
        const int OwnRequest = 7;
        var shown = Open().ContentPane!.DisplayObject;
        int before = Screen.Gpu.TextureCount;
        shown.EnterPaintingMode(OwnRequest);
        Frame();
        Assert.Equal(400, shown.PaintingTexture!.Width);
        shown.BlurSize = 0.3f;
        Frame();
        shown.BlurSize = 0;
        // The blur has ended, but the test's own request still keeps the texture.
        Assert.NotNull(shown.PaintingTexture);
        shown.LeavePaintingMode(OwnRequest);
        Assert.Null(shown.PaintingTexture);

        // The textures that the blur used stay in a pool for a while.
        Frame(150);
        Assert.Equal(before, Screen.Gpu.TextureCount);
    });

    [Fact]
    public void DamagedPackage_IsRejected() => Run(() =>
    {
        byte[] whole = Pack();
        // Cuts the package at every seventh byte, starting with nothing at all. The whole length
        // is never reached, so each attempt must fail without an exception.
        for (int length = 0; length < whole.Length; length += 7)
            Assert.Null(UIPackage.AddPackage(whole[..length], LoadPaper));
        // The failed attempts must not have harmed the package of the same name that was loaded
        // before.
        Assert.NotNull(UIPackage.CreateObject("Test", "Wnd"));
        Assert.Null(UIPackage.CreateObject("Test", "Missing"));
    });

    [Fact]
    public void CyclesOfComponents_AreRejected() => Run(() =>
    {
        var outer = new GComponent();
        var inner = new GComponent();
        outer.AddChild(inner);
        Assert.Throws<ArgumentException>(() => inner.AddChild(outer));
        Assert.Throws<ArgumentException>(() => inner.AddChild(inner));
        // The refused calls must leave the tree as it was.
        Assert.Equal((0, outer, null), (inner.Children.Count, inner.Parent, outer.Parent));

        using var lines = new CapturedLog(LogLevel.Error);
        var writer = new PackageWriter("Loop");
        // The component contains itself twice, so the number of objects would double with each
        // level: 20 levels would already mean about a million. Creating it must therefore stop
        // altogether at the limit, with one message instead of one for each branch.
        writer.Add(XElement.Parse("<component name='Ring'><component src='Ring'/><component src='Ring'/></component>"));
        UIPackage.AddPackage(writer.Write().Description, LoadPaper);
        Assert.NotNull(UIPackage.CreateObject("Loop", "Ring"));
        Assert.Contains("nested too deeply", Assert.Single(lines));
        UIPackage.RemovePackage("Loop");
    });

    sealed class MeshProbe : ImageDisplay
    {
        public int VertexCount { get; private set; }

        protected override void FillMesh(Mesh into)
        {
            // The mesh has to be filled before its vertices are counted.
            base.FillMesh(into);
            VertexCount = into.VertexCount;
        }
    }
}
