using System.Numerics;
using Engine.Scenes;

namespace Engine.Audio;

/// <summary>
/// The player's ears. The volume and direction of sounds depend on the position of this component's object.
/// </summary>
public sealed class SoundListener : Component
{
    /// <summary>The maximum pan. Each ear hears at least a part of every sound.</summary>
    const float MaxPan = 0.8f;

    /// <summary>
    /// Sounds within this distance are panned towards the centre. Otherwise, they would jump from one ear to the other when
    /// the player walks past them.
    /// </summary>
    const float Near = 2;

    static readonly List<SoundListener> enabledListeners = [];

    /// <summary>The listener that was enabled last.</summary>
    public static SoundListener? Current => enabledListeners.Count > 0 ? enabledListeners[^1] : null;

    /// <summary>Makes this the current listener.</summary>
    public void Listen()
    {
        if (enabledListeners.Remove(this))
            enabledListeners.Add(this);
    }

    protected override void OnEnabled() => enabledListeners.Add(this);

    protected override void OnDisabled() => enabledListeners.Remove(this);

    /// <returns>The volume on the left and on the right.</returns>
    internal (float Left, float Right) VolumeAt(Vector3 position, float reach)
    {
        var offset = position - Transform.Position;
        float distance = offset.Length();
        float proximity = Math.Max(1 - distance / reach, 0);
        float volume = proximity * proximity;
        float pan = MaxPan * Vector3.Dot(offset, Transform.Right) / Math.Max(distance, Near);
        return (volume * MathF.Sqrt(1 - pan), volume * MathF.Sqrt(1 + pan));
    }
}
