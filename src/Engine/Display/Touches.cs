using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine.Display;

[ForScripts]
public enum TouchPhase : byte
{
    Began,
    Moved,
    Resting,
    Ended,
}

/// <param name="Id">0 for the mouse button. 1 and 2 for the two fingers that the wheel simulates.</param>
/// <param name="Position">In pixels from the top left.</param>
/// <param name="Delta">The movement since the last frame.</param>
[ForScripts]
public readonly record struct Touch(int Id, TouchPhase Phase, Vector2 Position, Vector2 Delta);

/// <summary>
/// The touches in the current frame. The left mouse button simulates a touch, and the wheel simulates pinching with two
/// fingers.
/// </summary>
[ForScripts]
public static class Touches
{
    /// <summary>The movement of the second finger per step of the wheel.</summary>
    const float PixelsPerNotch = 40;

    /// <summary>The initial distance between both fingers.</summary>
    const float InitialSpan = 100;

    static readonly List<Touch> now = [];

    /// <summary>
    /// Events that aren't processed yet. If a click starts and ends in the same frame, its end is delayed to the next one.
    /// </summary>
    static readonly Queue<InputEvent> pending = new();

    static Vector2 pointer;
    static bool dragging;
    static bool pinching;
    static float wheel;

    /// <summary>How far the second finger has moved away from the first one.</summary>
    static float pinchMovement;

    /// <summary>Only valid during the current frame.</summary>
    public static ReadOnlySpan<Touch> Now => CollectionsMarshal.AsSpan(now);

    internal static void Handle(in InputEvent input)
    {
        if (input.Kind is InputKind.PointerMove or InputKind.PointerDown or InputKind.PointerUp)
            pending.Enqueue(input);
        else if (input.Kind == InputKind.Wheel)
            wheel += input.Y;
    }

    /// <summary>Clears all touches, because the window was replaced.</summary>
    internal static void Clear()
    {
        now.Clear();
        pending.Clear();
        dragging = pinching = false;
        wheel = pinchMovement = 0;
    }

    /// <summary>Called after all events of the frame were added.</summary>
    internal static void Update()
    {
        now.Clear();
        var start = pointer;
        bool began = false;
        bool ended = false;
        while (pending.TryPeek(out var input))
        {
            bool isLeftButton = input.Code == 1;
            if (input.Kind == InputKind.PointerDown && isLeftButton)
            {
                if (ended)
                    break;
                began = dragging = true;
            }
            else if (input.Kind == InputKind.PointerUp && isLeftButton && dragging)
            {
                if (began)
                    break;
                ended = true;
                dragging = false;
            }
            pointer = new Vector2(input.X, input.Y);
            pending.Dequeue();
        }
        if (dragging || ended)
        {
            wheel = 0;
            var delta = began ? Vector2.Zero : pointer - start;
            var phase = began ? TouchPhase.Began
                : ended ? TouchPhase.Ended
                : delta == Vector2.Zero ? TouchPhase.Resting
                : TouchPhase.Moved;
            now.Add(new Touch(0, phase, pointer, delta));
        }
        if (pinching || wheel != 0)
            Pinch();
    }

    static void Pinch()
    {
        var phase = !pinching ? TouchPhase.Began : wheel != 0 ? TouchPhase.Moved : TouchPhase.Ended;
        var delta = Vector2.Zero;
        if (phase == TouchPhase.Moved)
        {
            delta.X = wheel * PixelsPerNotch;
            wheel = 0;
        }
        pinchMovement += delta.X;
        now.Add(new Touch(1, phase == TouchPhase.Moved ? TouchPhase.Resting : phase, pointer, Vector2.Zero));
        now.Add(new Touch(2, phase, pointer + new Vector2(InitialSpan + pinchMovement, 0), delta));
        pinching = phase != TouchPhase.Ended;
        if (!pinching)
            pinchMovement = 0;
    }
}
