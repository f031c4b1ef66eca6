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

/// <param name="Position">Pixels from the top left.</param>
/// <param name="Delta">The way it went since the last frame.</param>
[ForScripts]
public readonly record struct Touch(int Id, TouchPhase Phase, Vector2 Position, Vector2 Delta);

/// <summary>
/// The fingers on the picture in this frame. The mouse is one while its left button is held; its wheel spreads two of them
/// or pinches them together.
/// </summary>
[ForScripts]
public static class Touches
{
    /// <summary>How far a notch of the wheel moves the second finger.</summary>
    const float PixelsPerNotch = 40;

    /// <summary>Where the second finger starts, right of the pointer.</summary>
    const float Span = 100;

    static readonly List<Touch> now = [];

    /// <summary>A click within one frame begins in it and ends in the next, so its end waits here.</summary>
    static readonly Queue<InputEvent> waiting = new();

    static Vector2 pointer;
    static bool dragging;
    static bool pinching;
    static float wheel;
    static float spread;

    /// <summary>Valid during this frame.</summary>
    public static ReadOnlySpan<Touch> Now => CollectionsMarshal.AsSpan(now);

    internal static void Hear(in InputEvent input)
    {
        if (input.Kind is InputKind.PointerMove or InputKind.PointerDown or InputKind.PointerUp)
            waiting.Enqueue(input);
        else if (input.Kind == InputKind.Wheel)
            wheel += input.Y;
    }

    /// <summary>Another window knows nothing of the fingers on the one before.</summary>
    internal static void Forget()
    {
        now.Clear();
        waiting.Clear();
        dragging = pinching = false;
        wheel = spread = 0;
    }

    /// <summary>Called when all events of the frame were heard.</summary>
    internal static void Update()
    {
        now.Clear();
        var start = pointer;
        bool began = false;
        bool ended = false;
        while (waiting.TryPeek(out var input))
        {
            bool left = input.Code == 1;
            if (input.Kind == InputKind.PointerDown && left)
            {
                if (ended)
                    break;
                began = dragging = true;
            }
            else if (input.Kind == InputKind.PointerUp && left && dragging)
            {
                if (began)
                    break;
                ended = true;
                dragging = false;
            }
            pointer = new Vector2(input.X, input.Y);
            waiting.Dequeue();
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
        spread += delta.X;
        now.Add(new Touch(1, phase == TouchPhase.Moved ? TouchPhase.Resting : phase, pointer, Vector2.Zero));
        now.Add(new Touch(2, phase, pointer + new Vector2(Span + spread, 0), delta));
        pinching = phase != TouchPhase.Ended;
        if (!pinching)
            spread = 0;
    }
}
