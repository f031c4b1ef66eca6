/*
 * Checks how queued window events become the state of keys, pointer, touches and screen.
 * WithWindow opens a scripted window on the engine thread, and the tests enqueue events there.
 * Nothing takes effect until GameLoop.Step runs a frame, after which the tests look at the state
 * of that frame. Phases combines such a step with reading the touches.
 */
using System.Numerics;
using Engine.Display;
using Engine.Graphics;

namespace Engine.Tests.Display;

[Collection(nameof(EngineThread))]
public sealed class InputTests
{
    [Fact]
    public void KeyPressedAndReleasedInOneFrame_IsRecognized() => WithWindow(window =>
    {
        window.Enqueue(new InputEvent(InputKind.KeyDown, Code: (int)Key.LeftControl));
        window.Enqueue(new InputEvent(InputKind.KeyDown, Code: (int)Key.A));
        window.Enqueue(new InputEvent(InputKind.KeyUp, Code: (int)Key.A));
        window.Enqueue(new InputEvent(InputKind.KeyUp, Code: (int)Key.LeftControl));
        GameLoop.Step();
        // Both changes are reported although the key is already up again when the frame looks at
        // it.
        Assert.True(Keys.WentDown(Key.A) && Keys.WentUp(Key.A) && !Keys.IsHeld(Key.A));
        // Each event carries the modifiers at its own time: A went down while Control was held,
        // but the release of Control itself no longer includes it.
        Assert.Equal(Modifiers.Control, Screen.Events[1].Modifiers);
        Assert.Equal(Modifiers.None, Screen.Events[3].Modifiers);
        GameLoop.Step();
        Assert.False(Keys.WentDown(Key.A) || Keys.WentUp(Key.A));
    });

    [Fact]
    public void NumberPad_ActsLikeTheMainKeys() => WithWindow(window =>
    {
        // These codes must arrive as the main keys, so that callers need to ask for one key only.
        foreach (int code in (int[])[86, 87, 88])
            window.Enqueue(new InputEvent(InputKind.KeyDown, Code: code));
        GameLoop.Step();
        Assert.True(Keys.IsHeld(Key.Minus) && Keys.IsHeld(Key.Equals) && Keys.IsHeld(Key.Enter));
    });

    [Fact]
    public void LostFocus_ReleasesKeysAndButtons() => WithWindow(window =>
    {
        window.Enqueue(new InputEvent(InputKind.KeyDown, Code: (int)Key.W));
        window.Enqueue(new InputEvent(InputKind.PointerDown, 10, 20, Code: 1, Clicks: 1));
        GameLoop.Step();
        Assert.True(Keys.IsHeld(Key.W) && Pointer.IsHeld(1));
        window.Enqueue(new InputEvent(InputKind.FocusLost));
        GameLoop.Step();
        Assert.False(Keys.IsHeld(Key.W) || Pointer.IsHeld(1));
        // Only the lost focus was enqueued. The two releases are generated after it, so code that
        // follows the events also learns that nothing is held any more.
        Assert.Equal(
            [InputKind.FocusLost, InputKind.KeyUp, InputKind.PointerUp], Screen.Events.ToArray().Select(input => input.Kind));
        Assert.Equal(TouchPhase.Ended, Touches.Now[0].Phase);
    });

    [Fact]
    public void Mouse_SimulatesTouches() => WithWindow(window =>
    {
        // All three events arrive in one frame, but a touch has one phase per frame. They are
        // therefore spread over three frames, and a fast double click isn't lost.
        window.Enqueue(new InputEvent(InputKind.PointerDown, 10, 20, Code: 1, Clicks: 1));
        window.Enqueue(new InputEvent(InputKind.PointerUp, 10, 20, Code: 1, Clicks: 1));
        window.Enqueue(new InputEvent(InputKind.PointerDown, 10, 20, Code: 1, Clicks: 2));
        Assert.Equal([TouchPhase.Began], Phases());
        Assert.Equal([TouchPhase.Ended], Phases());
        Assert.Equal([TouchPhase.Began], Phases());
        Assert.Equal([TouchPhase.Resting], Phases());
        window.Enqueue(new InputEvent(InputKind.PointerMove, 15, 18));
        Assert.Equal([TouchPhase.Moved], Phases());
        // The movement from (10, 20) to (15, 18).
        Assert.Equal(new Vector2(5, -2), Touches.Now[0].Delta);
        window.Enqueue(new InputEvent(InputKind.PointerUp, 15, 18, Code: 1));
        Assert.Equal([TouchPhase.Ended], Phases());
        Assert.Empty(Phases());

        // The wheel simulates two fingers that move apart.
        window.Enqueue(new InputEvent(InputKind.Wheel, Y: 1));
        Assert.Equal([TouchPhase.Began, TouchPhase.Began], Phases());
        // The first finger stays in place while the second moves to the right. One turn of the
        // wheel thus takes three frames: begin, move and end.
        Assert.Equal([TouchPhase.Resting, TouchPhase.Moved], Phases());
        Assert.True(Touches.Now[1].Delta.X > 0 && Touches.Now[1].Position.X > Touches.Now[0].Position.X);
        Assert.Equal([TouchPhase.Ended, TouchPhase.Ended], Phases());
        Assert.Empty(Phases());
    });

    [Fact]
    public void NewWindow_HasNoTouches() => WithWindow(window =>
    {
        // The press and the wheel leave touch steps for later frames. The new window must drop the
        // current touches as well as those steps, so the touches are checked before and after
        // another frame.
        window.Enqueue(new InputEvent(InputKind.PointerDown, 10, 20, Code: 1, Clicks: 1));
        window.Enqueue(new InputEvent(InputKind.Wheel, Y: 1));
        GameLoop.Step();
        Screen.Open(new ScriptedWindow(640, 360, new NullGpu()));
        Assert.Empty(Touches.Now.ToArray());
        Assert.Empty(Phases());
    });

    [Fact]
    public void WindowSize_ChangesOnlyBetweenFrames() => WithWindow(window =>
    {
        window.Enqueue(new InputEvent(InputKind.Resize, 800, 450));
        // The event is only queued here. Code that runs within a frame can therefore rely on a
        // constant size.
        Assert.Equal(640, Screen.Width);
        GameLoop.Step();
        Assert.Equal((800, 450), (Screen.Width, Screen.Height));
    });

    /// <summary>
    /// Runs one frame and returns the phases of its touches. Each call moves on, so the order of
    /// the assertions is part of the test.
    /// </summary>
    static TouchPhase[] Phases()
    {
        GameLoop.Step();
        return [.. Touches.Now.ToArray().Select(touch => touch.Phase)];
    }

    /// <summary>
    /// Needs no cleanup, because EngineThread.Run closes the window and restores the system clock
    /// after each test.
    /// </summary>
    static void WithWindow(Action<ScriptedWindow> test) => EngineThread.Run(() =>
    {
        Clock.Source = new ManualTime(DateTime.UnixEpoch);
        var window = new ScriptedWindow(640, 360, new NullGpu());
        Screen.Open(window);
        test(window);
    });
}
