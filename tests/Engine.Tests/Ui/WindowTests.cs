/*
 * Checks windows, popups and the input that reaches them, from opening and focus to resizing and
 * leaks. Most tests open the "Wnd" component with Open, queue raw events or call the root
 * directly, and then compare focus, parents and click counts. Hide needs some frames to finish,
 * while HideImmediately and HidePopup are checked without one. Events queued together are handled
 * in order within a single frame, and several tests depend on that.
 */
using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Ui;
using RawInput = Engine.Display.InputEvent;

namespace Engine.Tests.Ui;

public sealed class WindowTests : UITest
{
    [Fact]
    public void ClosedWindow_LeaksNothing() => Run(() =>
    {
        // One window is opened and closed before counting, so that objects created once and kept
        // don't look like leaks.
        Open().Dispose();
        Frame();
        var before = (DisplayObject.Living, Screen.Gpu.TextureCount, Timers.Count, GTween.Count, Listeners());
        for (int i = 0; i < 100; i++)
        {
            var window = Open(modal: i % 2 == 0);
            window.Hide();
            // Hiding takes time. Ten frames, or a sixth of a second, must be enough for it to end.
            Frame(10);
            Assert.False(window.IsShowing);
            window.Dispose();
        }
        Frame();
        Assert.Equal(before, (DisplayObject.Living, Screen.Gpu.TextureCount, Timers.Count, GTween.Count, Listeners()));

        // A window that forgets to remove its listeners from the stage or the root would raise
        // this sum with every round.
        static int Listeners() => new[] { UIEvent.StageResized, UIEvent.TouchMove, UIEvent.TouchEnd, UIEvent.SizeChanged }
            .Sum(type => Stage.Instance.On(type).Count + GRoot.Instance.On(type).Count);
    });

    [Fact]
    public void UnchangedWindows_AllocateNothing() => Run(() =>
    {
        Open();
        Screen.Open(new ScriptedWindow(1280, 720, new Engine.Graphics.NullGpu { KeepContent = false }));
        // The new screen needs some frames to settle, so allocations that happen just once fall
        // before the measurements.
        Frame(200);

        // Threads of earlier tests may still allocate during one of the measurements.
        long[] measurements = [AllocatedBy(100), AllocatedBy(100), AllocatedBy(100)];
        Assert.Contains(0, measurements);

        static long AllocatedBy(int frames)
        {
            long before = GC.GetAllocatedBytesForCurrentThread();
            Frame(frames);
            return GC.GetAllocatedBytesForCurrentThread() - before;
        }
    });

    [Fact]
    public void Input_ReachesButtonsAndTextFields() => Run(() =>
    {
        var pane = Open().ContentPane!;
        int clicks = 0;
        var ok = (GButton)pane.GetChild("ok")!;
        ok.OnClick.Add(_ => clicks++);
        var at = ok.LocalToGlobal(ok.Size / 2);
        Send(InputKind.PointerDown, at);

        // A pressed button moves its title down.
        Assert.Equal(("down", 9f), (ok.GetController("button")!.SelectedPage, ok.GetChild("title")!.Y));
        Send(InputKind.PointerUp, at);

        // Neither a release outside the button nor a click on a disabled button counts.
        Send(InputKind.PointerDown, at);
        Send(InputKind.PointerUp, at + new Vector2(0, 200));
        ok.Enabled = false;
        Click(ok);
        // Only the first press and release count. The release 200 below the button and the click
        // while it was disabled add nothing.
        Assert.Equal(1, clicks);

        // Only the left and the right button of the mouse click.
        ok.Enabled = true;
        ok.On(UIEvent.RightClick).Add(_ => clicks += 10);
        // The left button adds 1 and the right one 10, so 1 + 1 + 10 = 12. A click from any of the
        // other three would change the sum.
        for (int button = 1; button <= 5; button++)
        {
            SimulatedWindow.Enqueue(new RawInput(InputKind.PointerDown, at.X, at.Y, Code: button, Clicks: 1));
            SimulatedWindow.Enqueue(new RawInput(InputKind.PointerUp, at.X, at.Y, Code: button, Clicks: 1));
        }
        Frame();
        Assert.Equal(12, clicks);

        // A click elsewhere with the other button doesn't interrupt a click.
        foreach (var (kind, button) in new[]
        {
            (InputKind.PointerDown, 1), (InputKind.PointerDown, 3), (InputKind.PointerUp, 3), (InputKind.PointerUp, 1),
        })
        {
            // Button 3 is pressed and released 200 below while button 1 is held on the button.
            // Only the left click counts, so 12 becomes 13.
            var position = button == 1 ? at : at + new Vector2(0, 200);
            SimulatedWindow.Enqueue(new RawInput(kind, position.X, position.Y, Code: button, Clicks: 1));
        }
        Frame();
        Assert.Equal(13, clicks);

        var input = (GTextInput)pane.GetChild("field.input")!;
        Click(input);
        Assert.True(SimulatedWindow.TextInput);
        SimulatedWindow.Enqueue(new RawInput(InputKind.Text, Text: "hello"));
        // With Control held, these keys select everything, cut it and paste it twice. The
        // clipboard still holds a single "hello" afterwards.
        Press(Key.A, Key.X, Key.V, Key.V);
        Assert.Equal("hellohello", input.Text);
        Assert.Equal("hello", SimulatedWindow.Clipboard);
        // Removing the parent of the focused input must clear the focus and end the system's text
        // input, without waiting for a frame.
        pane.RemoveChild(pane.GetChild("field")!);
        Assert.Null(Stage.Instance.Focus);
        Assert.False(SimulatedWindow.TextInput);

        static void Press(params Key[] keys)
        {
            SimulatedWindow.Enqueue(new RawInput(InputKind.KeyDown, Code: (int)Key.LeftControl));
            foreach (var key in keys)
                SimulatedWindow.Enqueue(new RawInput(InputKind.KeyDown, Code: (int)key));
            SimulatedWindow.Enqueue(new RawInput(InputKind.KeyUp, Code: (int)Key.LeftControl));
            Frame();
        }
    });

    /// <summary>
    /// The system sends text input only from the next frame on, so the text has to come from the key events.
    /// </summary>
    [Fact]
    public void TextTypedInTheFrameOfTheClick_IsInserted() => Run(() =>
    {
        var input = (GTextInput)Open().ContentPane!.GetChild("field.input")!;
        var at = input.LocalToGlobal(input.Size / 2);
        // This letter comes before the click, when the field has no focus yet, so it must not
        // appear in the text.
        Type(Key.W, "w");
        SimulatedWindow.Enqueue(new RawInput(InputKind.PointerDown, at.X, at.Y, Code: 1, Clicks: 1));
        SimulatedWindow.Enqueue(new RawInput(InputKind.PointerUp, at.X, at.Y, Code: 1, Clicks: 1));
        Type(Key.H, "H");
        Type(Key.I, "i");
        Frame();
        Assert.Equal("Hi", input.Text);

        static void Type(Key key, string letter) => SimulatedWindow.Enqueue(new RawInput(InputKind.KeyDown, Code: (int)key, Text: letter));
    });

    [Fact]
    public void SpacesAtTheEndOfAWrappedLine_DoNotScrollTheText() => Run(() =>
    {
        var input = (GTextInput)Open().ContentPane!.GetChild("field.input")!;
        (input.Editor.Multiline, input.SingleLine) = (true, false);
        // The 100 spaces are wider than the field of 200, so the caret behind them could make the
        // text scroll sideways.
        input.Text = "hello" + new string(' ', 100);
        Click(input); // the caret is now behind the last space
        var start = input.LocalToGlobal(new Vector2(1, 5));
        Send(InputKind.PointerDown, start);
        Send(InputKind.PointerUp, start);
        // The point lies at the start of the first line. If the text had scrolled, the click would
        // put the caret behind a later character.
        Assert.Equal(0, input.Editor.Caret);
    });

    /// <summary>Otherwise, the key that opens a chat would also send the unfinished message.</summary>
    [Fact]
    public void KeyThatFocusesAField_DoesNotSubmitIt() => Run(() =>
    {
        var input = (GTextInput)Open().ContentPane!.GetChild("field.input")!;
        int submitted = 0;
        input.OnSubmit.Add(_ => submitted++);
        // The listener focuses the field on any key. The first Enter therefore arrives without
        // focus and its repeat with it, and neither may submit. Only a new press of Enter does.
        Stage.Instance.On(UIEvent.KeyDown).Add(_ => input.RequestFocus());
        SimulatedWindow.Enqueue(new RawInput(InputKind.KeyDown, Code: (int)Key.Enter));
        SimulatedWindow.Enqueue(new RawInput(InputKind.KeyDown, Code: (int)Key.Enter, Clicks: 1)); // the key is held down
        SimulatedWindow.Enqueue(new RawInput(InputKind.KeyDown, Code: (int)Key.T, Text: "t"));
        Frame();
        Assert.Equal((0, "t"), (submitted, input.Text));
        SimulatedWindow.Enqueue(new RawInput(InputKind.KeyDown, Code: (int)Key.Enter));
        Frame();
        Assert.Equal(1, submitted);
    });

    [Fact]
    public void LostFocus_CancelsClicksAndDrags() => Run(() =>
    {
        var ok = Open().ContentPane!.GetChild("ok")!;
        var received = new List<string>();
        ok.OnClick.Add(_ => received.Add("click"));
        Stage.Instance.On(UIEvent.Drop).Add(_ => received.Add("drop"));
        int timesLeft = 0;
        Stage.Instance.On(UIEvent.ProgramLeft).Add(_ => timesLeft++);
        var at = ok.LocalToGlobal(ok.Size / 2);
        Send(InputKind.PointerDown, at);
        LoseFocus();
        Send(InputKind.PointerDown, at);
        // The second press becomes a drag before the focus is lost, so this round must end without
        // a drop as well as without a click.
        DragDrop.Start(ok, "ui://Test/paper", data: "apple");
        LoseFocus();
        Assert.Empty(received);
        Assert.Null(GObject.Dragged);
        Assert.Equal(2, timesLeft);
        // The cancelled presses must not leave anything behind that would swallow or double the
        // next click.
        Click(ok);
        Assert.Equal(["click"], received);

        static void LoseFocus()
        {
            SimulatedWindow.Enqueue(new RawInput(InputKind.FocusLost));
            Frame();
        }
    });

    [Fact]
    public void HiddenWindow_LosesItsMenuAndTheKeyboard() => Run(() =>
    {
        var window = Open();
        var input = window.ContentPane!.GetChild("field.input")!;
        using var menu = new PopupMenu("ui://Test/Menu");
        menu.Show(window.ContentPane.GetChild("ok"));
        input.RequestFocus();
        window.Visible = false;
        // The menu was shown beside a button of this window, so it has to go with it, at once.
        Assert.Null(menu.ContentPane.Parent);
        Assert.Null(Stage.Instance.Focus);

        // An overlay has taken the focus from a window that is hidden when the overlay disappears.
        window.Visible = true;
        input.RequestFocus();
        var modal = Open(modal: true);
        window.Visible = false;
        // Closing the overlay would normally return the focus to the input, but its window is no
        // longer visible, so nothing may get it.
        modal.HideImmediately();
        Assert.Null(Stage.Instance.Focus);
    });

    [Fact]
    public void Cursor_DependsOnTheObjectUnderIt() => Run(() =>
    {
        var window = Open();
        var field = window.ContentPane!.GetChild("field")!;
        Send(InputKind.PointerMove, field.LocalToGlobal(field.Size / 2));
        Assert.Equal(CursorShape.Text, SimulatedWindow.Cursor);
        window.Dispose();
        // The pointer hasn't moved. The frame alone has to notice that the field under it is gone.
        Frame();
        Assert.Equal(CursorShape.Arrow, SimulatedWindow.Cursor);
    });

    [Fact]
    public void MinimizedWindow_IsNotDrawn() => Run(() =>
    {
        Open();
        var gpu = (NullGpu)Screen.Gpu;
        SimulatedWindow.Minimized = true;
        var before = gpu.LastFrame;
        Frame(5);
        // The same object means that five frames have passed without a new one being drawn.
        Assert.Same(before, gpu.LastFrame);
        SimulatedWindow.Minimized = false;
        Frame();
        Assert.NotSame(before, gpu.LastFrame);
    });

    [Fact]
    public void ModalWindow_BlocksClicksOnOtherWindows() => Run(() =>
    {
        var below = Open();
        var modal = Open(modal: true);
        modal.XY = new Vector2(600, 300);
        Frame();
        int clicks = 0;
        below.ContentPane!.GetChild("ok")!.OnClick.Add(_ => clicks++);
        Click(below.ContentPane!.GetChild("ok")!);
        Assert.Equal(0, clicks);
        modal.Hide();
        // The modal window blocks the others until it has finished hiding, so the same click is
        // repeated only after these frames.
        Frame(10);
        Click(below.ContentPane!.GetChild("ok")!);
        Assert.Equal(1, clicks);
    });

    [Fact]
    public void ModalWindow_TakesTheFocusUntilItCloses() => Run(() =>
    {
        var below = Open().ContentPane!.GetChild("field.input")!;
        below.RequestFocus();
        var modal = Open(modal: true);
        Assert.Null(Stage.Instance.Focus);

        var within = modal.ContentPane!.GetChild("ok")!;
        within.RequestFocus();
        var second = Open(modal: true);
        Assert.Null(Stage.Instance.Focus);
        // Each modal window gives the focus back to the object that had it when the window opened:
        // first the button in the lower modal window, then the field in the window below.
        second.HideImmediately();
        Assert.Same(within, Stage.Instance.Focus);
        modal.HideImmediately();
        Assert.Same(below, Stage.Instance.Focus);
    });

    [Fact]
    public void Popup_ClosesAfterAClickOutside() => Run(() =>
    {
        var pane = Open().ContentPane!;
        var popup = (GComponent)UIPackage.CreateObject("Test", "Button")!;
        GRoot.Instance.ShowPopup(popup, pane.GetChild("ok"));
        // A click on the popup itself must not close it, unlike the click on the field that
        // follows.
        Click(popup);
        Assert.NotNull(popup.Parent);
        Click(pane.GetChild("field")!);
        Assert.Null(popup.Parent);

        // A popup can be closed while a popup that it has opened stays open.
        var nested = new GObject();
        GRoot.Instance.ShowPopup(popup);
        GRoot.Instance.ShowPopup(nested, popup);
        // Hiding a popup would otherwise close those opened from it too. The call without
        // arguments then closes what is left.
        GRoot.Instance.HidePopup(popup, keepOthers: true);
        Assert.Null(popup.Parent);
        Assert.NotNull(nested.Parent);
        GRoot.Instance.HidePopup();
        Assert.Null(nested.Parent);

        // Only players who have opened it by key go on there.
        foreach (var focused in new[] { null, pane.GetChild("ok") })
        {
            // The focus moves into the popup and must return to its earlier state, which is no
            // focus at all in the first round.
            Stage.Instance.Focus = focused;
            GRoot.Instance.ShowPopup(nested, pane.GetChild("ok"));
            nested.RequestFocus();
            GRoot.Instance.HidePopup();
            Assert.Same(focused, Stage.Instance.Focus);
        }

        GRoot.Instance.ShowPopup(popup);
        // A disposed popup must also leave the root's list of open popups, or HasAnyPopup would
        // stay true.
        popup.Dispose();
        Assert.False(GRoot.Instance.HasAnyPopup);
    });

    [Fact]
    public void Overlay_StaysBehindTheTopmostPopupThatNeedsIt() => Run(() =>
    {
        var root = GRoot.Instance;
        var (popup, nested) = (new GObject(), new GObject());
        root.ShowPopup(popup, color: Color.Black);
        root.ShowPopup(nested, popup); // It has no colour, so it needs no overlay.
        // An index one lower means directly behind. Since the nested popup needs no overlay, the
        // layer stays behind the first one.
        Assert.Equal(root.GetChildIndex(popup) - 1, root.GetChildIndex(root.ModalLayer));
        root.HidePopup(nested);
        Assert.Equal(root.GetChildIndex(popup) - 1, root.GetChildIndex(root.ModalLayer));
        root.HidePopup();
        Assert.Null(root.ModalLayer.Parent);

        // A modal window needs an overlay even if it is opened as a popup without a colour.
        var modal = Open(modal: true);
        modal.HideImmediately();
        root.ShowPopup(modal);
        Assert.Equal(root.GetChildIndex(modal) - 1, root.GetChildIndex(root.ModalLayer));
        root.HidePopup();
    });

    /// <summary>
    /// The design size of 1280 x 720 is scaled by the smaller of the two ratios. For 1024 x 768,
    /// min(0.8, 1.07) = 0.8 gives 1280 x 960. For 2560 x 1080, min(2, 1.5) = 1.5 gives 1706.7 x
    /// 720, and the width is rounded to 1707.
    /// </summary>
    [Theory]
    [InlineData(1280, 720, 1280, 720)]
    [InlineData(1024, 768, 1280, 960)]
    [InlineData(2560, 1080, 1707, 720)]
    public void Root_ScalesItsDesignSizeToTheWindow(
        int width, int height, float rootWidth, float rootHeight) => Run(() =>
    {
        var window = Open();
        window.MakeFullScreen();
        GRoot.Instance.ShowModalWait();
        SimulatedWindow.Enqueue(new RawInput(InputKind.Resize, width, height));
        Frame();
        Assert.Equal(new Vector2(rootWidth, rootHeight), GRoot.Instance.Size);
        var modalWait = GRoot.Instance.GetChildAt(GRoot.Instance.ChildCount - 1);
        Assert.Equal(GRoot.Instance.Size, modalWait.Size);
        // The wait layer is the topmost child and covers the whole root, so it has to close before
        // the button can be clicked.
        GRoot.Instance.CloseModalWait();
        Assert.Equal(rootWidth, window.Width, 1f);
        int clicks = 0;
        window.ContentPane!.GetChild("ok")!.OnClick.Add(_ => clicks++);
        Click(window.ContentPane.GetChild("ok")!);
        Assert.Equal(1, clicks);
        // The lower right corner of the window must map to that of the root. For example, 2560 /
        // 1.5 = 1706.7 differs from 1707 by less than the tolerance of 1.
        var corner = GRoot.Instance.GlobalToLocal(new Vector2(width, height));
        Assert.Equal(rootWidth, corner.X, 1f);
        Assert.Equal(rootHeight, corner.Y, 1f);
    });
}
