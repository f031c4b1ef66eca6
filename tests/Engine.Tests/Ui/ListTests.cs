/*
 * Checks lists, trees and popup menus by changing their items, running frames of simulated time
 * and reading back positions, texts, focus and controller pages. The list tests get their list
 * from OpenLines, with labels aligned to the bottom, or from the "Wnd" component, with buttons.
 * Input queued for the simulated window takes effect when Frame steps the game loop. Where a test
 * asserts without a frame in between, the list has to be up to date as soon as the property is
 * set.
 */
using System.Numerics;
using Engine.Display;
using Engine.Text;
using Engine.Ui;
using RawInput = Engine.Display.InputEvent;

namespace Engine.Tests.Ui;

public sealed class ListTests : UITest
{
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void BottomAlignedList_ArrangesRowsOfDifferentHeights(bool isVirtual) => Run(() =>
    {
        var list = OpenLines();
        list.ItemProvider = index => index % 10 == 9 ? "ui://Test/Button" : "ui://Test/Line";
        // Rows 0 and 1 get one and two lines, since 0 % 10 % 3 + 1 = 1 and 1 % 10 % 3 + 1 = 2, so
        // the second has to be taller. Row 199, the last of 200, is a button.
        list.ItemRenderer = (index, item) => item.Text = string.Join('\n', Enumerable.Repeat("line", index % 10 % 3 + 1));
        if (isVirtual)
            list.SetVirtual();
        list.NumItems = 2;
        Frame(2);
        var (first, last) = (list.GetChildAt(0), list.GetChildAt(1));
        Assert.Equal(200, last.Y + last.Height, 0.5f);
        Assert.Equal(last.Y - 4, first.Y + first.Height, 0.5f);
        Assert.True(last.Height > first.Height + 10);

        // A list at its end follows new rows. Otherwise, it stays where it is.
        list.NumItems = 200;
        Frame(2);
        Assert.Equal(1, list.ScrollPane!.PercentY, 0.001f);
        Assert.IsType<GButton>(list.GetChildAt(list.ChildCount - 1));
        list.ScrollToView(100);
        Frame();
        var visibleRow = list.GetChildAt(list.ItemIndexToChildIndex(100));
        float rowTop = visibleRow.LocalToGlobal(Vector2.Zero).Y;
        list.NumItems = 210;
        Frame();
        // The row is looked up again because its child index may differ after the list has grown.
        // Only its place on the screen has to stay.
        Assert.Equal(rowTop, list.GetChildAt(list.ItemIndexToChildIndex(100)).LocalToGlobal(Vector2.Zero).Y, 1f);
    });

    [Fact]
    public void RowsAddedWhileDrawing_AreArrangedInTheSameFrame() => Run(() =>
    {
        var list = OpenLines();
        Frame();
        // The handler adds the rows from within a frame. It is removed afterwards because the
        // event is static and would go on changing this list in later tests.
        GameLoop.Drawing += AddTwo;
        Frame();
        GameLoop.Drawing -= AddTwo;
        // With equal rows of height h, 118 + h + 4 = 161 gives h = 39, and 161 + 39 = 200 is the
        // lower edge of the list.
        Assert.Equal([118, 161], list.Children.Select(row => row.Y));

        void AddTwo() => list.NumItems = 2;
    });

    [Fact]
    public void NewRow_CanBeScrolledToInTheSameFrame() => Run(() =>
    {
        var list = OpenLines();
        list.NumItems = 50;
        // No frame has passed since the rows were added, so the request to scroll comes before
        // they have been drawn.
        list.ScrollToView(40);
        Frame();
        var row = list.GetChildAt(40);
        Assert.InRange(row.Y - list.ScrollPane!.PosY, 0, list.ScrollPane.ViewHeight - row.Height);
    });

    [Theory]
    [InlineData(VerticalAlign.Top)]
    [InlineData(VerticalAlign.Bottom)]
    public void LastRow_CanBeScrolledToPastTallRows(VerticalAlign align) => Run(() =>
    {
        var list = OpenLines();
        list.VerticalAlign = align;
        // Heights repeat as 40, 70, 100 and 130. Even five rows take 380 plus four gaps of 4, or
        // 396, so the last row starts outside the view of 200 in every round.
        list.ItemRenderer = (index, row) => row.Height = 40 + index % 4 * 30;
        list.SetVirtual();
        for (int count = 5; count < 40; count++)
        {
            list.ScrollPane!.PosY = 0;
            list.NumItems = count;
            list.ScrollToView(count - 1);
            Frame();
            var row = list.GetChildAt(list.ItemIndexToChildIndex(count - 1));
            Assert.Equal(list.ScrollPane.PosY + list.ScrollPane.ViewHeight, row.Y + row.Height, 1f);
        }
    });

    [Fact]
    public void RowThatMovesUnderThePointer_IsHighlighted() => Run(() =>
    {
        var list = (GList)Open().ContentPane!.GetChild("list")!;
        list.NumItems = 20;
        Frame();
        // The pointer rests over the first row and isn't moved again. The wheel brings row 3 under
        // it, so the highlight has to follow from the scrolling alone.
        Send(InputKind.PointerMove, list.LocalToGlobal(new Vector2(50, 20)));
        SimulatedWindow.Enqueue(new RawInput(InputKind.Wheel, Y: -2));
        Frame(30);
        Assert.Equal("over", PageOf(3));
        list.RemoveChildren(dispose: true);
        list.NumItems = 20;
        Frame();
        Assert.Equal("over", PageOf(3));

        string PageOf(int index) => ((GButton)list.GetChildAt(index)).GetController("button")!.SelectedPage;
    });

    /// <summary>For example, the items in the main window are shown again after each hit in a fight.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void ListFilledDuringAClick_ReceivesTheClick(bool isVirtual) => Run(() =>
    {
        var list = (GList)Open().ContentPane!.GetChild("list")!;
        if (isVirtual)
            list.SetVirtual();
        Fill();
        int clicked = -1;
        list.OnClickItem.Add(context => clicked = list.GetChildIndex((GObject)context.Data!));
        var at = list.GetChildAt(1).LocalToGlobal(new Vector2(50, 20));
        Send(InputKind.PointerDown, at);
        // In the plain list, this disposes of the pressed row before the release. The click must
        // then reach the new row at the same index.
        Fill();
        Send(InputKind.PointerUp, at);
        Assert.Equal(1, clicked);

        // The player can also drag the row.
        Send(InputKind.PointerDown, at);
        Fill();
        var row = list.GetChildAt(1);
        row.Draggable = true;
        Send(InputKind.PointerMove, at + Vector2.UnitX);
        Send(InputKind.PointerMove, at + new Vector2(20, 0));
        Assert.Same(row, GObject.Dragged);
        Send(InputKind.PointerUp, at);

        void Fill()
        {
            // A virtual list is filled again by setting NumItems alone, even to the same number.
            if (!isVirtual)
                list.RemoveChildren(dispose: true);
            list.NumItems = 4;
            Frame();
        }
    });

    [Fact]
    public void ItemsOfAnotherComponent_AreReplaced() => Run(() =>
    {
        var list = OpenLines();
        list.AddItemFromPool("ui://Test/Button");
        list.AddItemFromPool();
        // The list already has two rows, so comparing counts isn't enough: the button has to make
        // way for a row of the default item.
        list.NumItems = 2;
        Assert.Equal([list.DefaultItem, list.DefaultItem], list.Children.Select(row => row.ResourceUrl));
    });

    [Fact]
    public void VirtualList_WorksAgainAfterItsRendererFailed() => Run(() =>
    {
        var list = OpenLines();
        list.SetVirtual();
        list.ItemRenderer = (_, _) => throw new InvalidOperationException("expected by the test");
        // The exception comes out of the setter, so a virtual list calls its renderer there and
        // not in the next frame. The failure must not block later updates.
        Assert.Throws<InvalidOperationException>(() => list.NumItems = 2);
        list.ItemRenderer = (index, row) => row.Text = $"{index}";
        list.NumItems = 2;
        Assert.Equal(["0", "1"], list.Children.Select(row => row.Text));
    });

    /// <summary>Otherwise, a menu that opens beside a row a moment after the click would belong to another row.</summary>
    [Fact]
    public void VirtualListThatIsFilledAgain_KeepsTheObjectsOfItsRows() => Run(() =>
    {
        var list = OpenLines();
        list.SetVirtual();
        list.NumItems = 2;
        GObject[] rows = [.. list.Children];
        list.NumItems = 2;
        Assert.Equal(rows, list.Children);
    });

    [Fact]
    public void VirtualList_ScrollsSmoothlyThroughRowsOfUnknownHeight() => Run(() =>
    {
        var list = OpenLines();
        // Neighbouring rows differ in height: rows 0 to 3 have 1, 8, 6 and 4 lines. Nine rows in a
        // sequence average five lines.
        list.ItemRenderer = (index, item) => item.Text = string.Join('\n', Enumerable.Repeat("line", index * 7 % 9 + 1));
        list.SetVirtual();
        list.NumItems = 1000;
        list.ScrollToView(500);
        Frame();
        for (int step = 0; step < 40; step++)
        {
            // The row is held by reference, since another may become the first child during the
            // step. It must move by just the 20 units scrolled, even when rows of unknown height
            // appear above it.
            var shown = list.GetChildAt(0);
            float before = shown.LocalToGlobal(Vector2.Zero).Y;
            list.ScrollPane!.PosY -= 20;
            Assert.Equal(before + 20, shown.LocalToGlobal(Vector2.Zero).Y, 1.5f);
            Assert.True(list.GetChildAt(0).Y <= list.ScrollPane.PosY + 0.5f);
        }
        int top = list.ChildIndexToItemIndex(0);
        Assert.InRange(top, 480, 499);
    });

    [Fact]
    public void EmptyPartOfList_LetsClicksThrough() => Run(() =>
    {
        var list = OpenLines();
        // A single row of height 39 covers 161 to 200, so y = 20 is over the empty part and y =
        // 190 over the row.
        var (above, below) = (list.LocalToGlobal(new Vector2(100, 20)), list.LocalToGlobal(new Vector2(100, 190)));
        list.NumItems = 1;
        Frame(2);
        Send(InputKind.PointerMove, above);
        Assert.False(Stage.Instance.PointerOnUI);
        Send(InputKind.PointerMove, below);
        Assert.True(Stage.Instance.PointerOnUI);
        list.NumItems = 30;
        Frame(2);
        Send(InputKind.PointerMove, above);
        Assert.True(Stage.Instance.PointerOnUI);
    });

    [Fact]
    public void Keyboard_MovesTheFocusBetweenButtonsFieldsAndItems() => Run(() =>
    {
        var pane = Open(modal: true).ContentPane!;
        var list = (GList)pane.GetChild("list")!;
        list.ItemRenderer = (index, item) => item.Text = $"{index}";
        list.SetVirtual();
        list.NumItems = 100;
        Frame();
        int clicks = 0;
        pane.GetChild("ok")!.OnClick.Add(_ => clicks++);
        Press(Key.Tab, Key.Enter);
        Assert.Equal(1, clicks);

        Press(Key.Tab);
        Assert.Same(pane.GetChild("field.input"), Stage.Instance.Focus);
        // The loop presses the key 51 times: the first press goes from the field to item 0, and
        // the other 50 lead to item 50, with the list scrolling along.
        for (int i = 0; i <= 50; i++)
            Press(Key.Down);
        Assert.Equal("50", ((GObject)Stage.Instance.Focus!).Text);
        Press(Key.Space);
        Assert.Equal(50, list.SelectedIndex);
        Press(Key.Right, Key.Enter);
        Assert.Equal(2, clicks);
        pane.GetChild("ok")!.Enabled = false;
        Press(Key.Enter);
        Assert.Equal(2, clicks);
        pane.GetChild("ok")!.Enabled = true;
        Click(pane.GetChild("ok")!);
        Assert.Null(Stage.Instance.Focus);

        // The player has held the key down since before the window opened.
        SimulatedWindow.Enqueue(new RawInput(InputKind.KeyDown, Code: (int)Key.Down, Clicks: 1));
        // Clicks: 1 marks the event as a repeat of a held key, unlike those from Press, so it must
        // not move the focus.
        Frame();
        Assert.Null(Stage.Instance.Focus);

        static void Press(params Key[] keys)
        {
            foreach (var key in keys)
            {
                SimulatedWindow.Enqueue(new RawInput(InputKind.KeyDown, Code: (int)key));
                SimulatedWindow.Enqueue(new RawInput(InputKind.KeyUp, Code: (int)key));
                Frame();
            }
        }
    });

    /// <summary>Pressed buttons look selected. A list may be filled again before the player releases the mouse.</summary>
    [Fact]
    public void RefilledList_HasNoPressedButton() => Run(() =>
    {
        var list = (GList)Open().ContentPane!.GetChild("list")!;
        list.SetVirtual();
        list.NumItems = 3;
        Frame();
        var at = list.GetChildAt(0).LocalToGlobal(new Vector2(10, 10));
        SimulatedWindow.Enqueue(new RawInput(InputKind.PointerDown, at.X, at.Y, Code: 1, Clicks: 1));
        Frame();
        Assert.Equal(["down", "up", "up"], Pages());
        list.NumItems = 3;
        // No frame runs before this check, so the refill itself has to reset the button.
        Assert.DoesNotContain("down", Pages());

        string[] Pages() => [.. list.Children.Select(item => ((GButton)item).GetController("button")!.SelectedPage)];
    });

    [Fact]
    public void Tree_ShowsTheChildrenOfExpandedNodes() => Run(() =>
    {
        var tree = new GTree { DefaultItem = "ui://Test/Button", Size = new Vector2(200, 400) };
        GRoot.Instance.AddChild(tree);
        var fruit = tree.RootNode.AddChild(new GTreeNode { Text = "fruit" });
        var berry = fruit.AddChild(new GTreeNode { Text = "berry" });
        tree.RootNode.AddChild(new GTreeNode("ui://Test/Line") { Text = "tools" });
        Frame(2);
        Assert.Equal("fruit tools", Shown());
        Click(tree.GetChildAt(0));
        Frame();
        Assert.Equal("fruit berry tools", Shown());
        tree.SelectedNode = berry;
        // The new node moves berry from row 1 to row 2. The selection has to follow the node and
        // not the row index.
        fruit.AddChildAt(new GTreeNode { Text = "apple" }, 0);
        Frame();
        Assert.Equal("fruit apple berry tools", Shown());
        Assert.Same(berry, tree.SelectedNode);
        Assert.Equal(1, berry.Level);
        fruit.Expanded = false;
        Frame();
        Assert.Equal("fruit tools", Shown());
        Assert.Null(tree.SelectedNode);
        // The node fruit is the parent of berry, so this would close a cycle.
        Assert.Throws<ArgumentException>(() => berry.AddChild(fruit));

        string Shown() => string.Join(' ', tree.Children.Select(row => row.Text));
    });

    [Fact]
    public void ClickedMenuItem_RunsItsActionAndClosesTheMenu() => Run(() =>
    {
        var chosen = new List<string>();
        using var menu = new PopupMenu("ui://Test/Menu");
        menu.AddItem("cut", () => chosen.Add("cut"));
        menu.AddItem("copy", () => chosen.Add("copy")).Grayed = true;
        menu.Show();
        Frame();
        var list = (GList)menu.ContentPane.GetChild("list")!;
        // Two buttons of 40, plus the 20 by which the component is higher than its list (100 -
        // 80).
        Assert.Equal(2 * 40 + 20, menu.ContentPane.Height);
        // The grayed item comes first: its click must also leave the menu open, or the next click
        // would find nothing.
        Click(list.GetChildAt(1));
        Assert.Empty(chosen);
        Click(list.GetChildAt(0));
        Assert.Equal(["cut"], chosen);
        Assert.Null(menu.ContentPane.Parent);
    });

    /// <summary>Opens a list with a height of 200. Its rows are at the bottom, with gaps of 4 between them.</summary>
    static GList OpenLines()
    {
        var window = new Window { ContentPane = (GComponent)UIPackage.CreateObject("Test", "Lines")! };
        window.Show();
        // Twenty frames are a third of a second, which gives the window time to open before
        // positions are read.
        Frame(20);
        return (GList)window.ContentPane!.GetChild("list")!;
    }
}
