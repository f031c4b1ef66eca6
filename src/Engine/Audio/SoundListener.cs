using System.Numerics;
using Engine.Scenes;

namespace Engine.Audio;

/// <summary>The player's ears: sounds get fainter with the distance to its object, and come from its left or right.</summary>
public sealed class SoundListener : Component
{
    /// <summary>How much of a sound stays on the far side, so that no ear is ever left with nothing.</summary>
    const float WidestPan = 0.8f;

    /// <summary>What is nearer than this many units comes from the middle rather than jump from ear to ear.</summary>
    const float Near = 2;

    static readonly List<SoundListener> running = [];

    /// <summary>The one that came last counts.</summary>
    public static SoundListener? Current => running.Count > 0 ? running[^1] : null;

    /// <summary>Makes it the one that counts.</summary>
    public void Listen()
    {
        if (running.Remove(this))
            running.Add(this);
    }

    protected override void OnEnabled() => running.Add(this);

    protected override void OnDisabled() => running.Remove(this);

    /// <returns>How loud a sound is on the left and on the right.</returns>
    internal (float Left, float Right) Hear(Vector3 position, float reach)
    {
        var way = position - Transform.Position;
        float distance = way.Length();
        float near = Math.Max(1 - distance / reach, 0);
        float loud = near * near;
        float pan = WidestPan * Vector3.Dot(way, Transform.Right) / Math.Max(distance, Near);
        return (loud * MathF.Sqrt(1 - pan), loud * MathF.Sqrt(1 + pan));
    }
}
