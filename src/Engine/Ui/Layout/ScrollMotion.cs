using System.Numerics;

namespace Engine.Ui;

/// <summary>
/// The position of scrollable content, and the position at which it comes to rest. Both are limited to the content. Only a drag can
/// move the position beyond the ends.
/// </summary>
/// <param name="moved">Called whenever the position is set.</param>
/// <param name="stopped">Called when the content has come to rest by itself.</param>
sealed class ScrollMotion(Action moved, Action stopped)
{
    /// <summary>
    /// How far content that is dragged beyond its ends follows the pointer, as a fraction of the pointer's movement.
    /// </summary>
    const float Resistance = 0.4f;

    GTween? glide;
    Vector2 glideStart;

    /// <summary>The point of the content that the pointer holds during a drag.</summary>
    Vector2 heldPoint;

    public Vector2 Position { get; private set; }

    public Vector2 Target { get; private set; }

    /// <summary>The position at which the end of the content is visible.</summary>
    public Vector2 End { get; private set; }

    public bool Gliding => glide is { Running: true };

    /// <param name="follow">Whether content that is at its end, or on the way there, moves to the new end.</param>
    public void SetEnd(Vector2 end, bool follow)
    {
        if (end == End)
            return;
        follow &= Vector2.DistanceSquared(Target, End) < 1;
        End = end;
        Target = follow ? end : Limit(Target);
        glideStart = Limit(glideStart);
        Move(Gliding ? Limit(Position) : Target);
    }

    /// <summary>Moves everything after content before the visible part was resized, so that the visible part stays in place.</summary>
    public void Shift(Vector2 by)
    {
        End = Vector2.Max(Vector2.Zero, End + by);
        Target = Limit(Target + by);
        glideStart = Limit(glideStart + by);
        heldPoint += by;
        Move(Limit(Position + by));
    }

    public void JumpTo(Vector2 to)
    {
        Stop();
        Target = Limit(to);
        Move(Target);
    }

    public void GlideTo(Vector2 to, float seconds)
    {
        Stop();
        (glideStart, Target) = (Position, Limit(to));
        glide = GTween.To(0, 1, seconds).SetEase(Ease.CubicOut)
            .OnUpdate(tween => Move(Vector2.Lerp(glideStart, Target, tween.Value)))
            .OnComplete(_ => stopped());
    }

    public void Stop()
    {
        glide?.Kill();
        Target = Limit(Position);
    }

    public void StartDrag(Vector2 pointer)
    {
        Stop();
        heldPoint = Position + pointer;
    }

    public void Drag(Vector2 pointer, bool beyondEnds)
    {
        Stop();
        var to = heldPoint - pointer;
        Target = Limit(to);
        Move(beyondEnds ? Target + (to - Target) * Resistance : Target);
    }

    Vector2 Limit(Vector2 position) => Vector2.Clamp(position, Vector2.Zero, End);

    void Move(Vector2 to)
    {
        Position = to;
        moved();
    }
}
