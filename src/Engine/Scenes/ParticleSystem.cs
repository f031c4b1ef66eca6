using System.Numerics;
using Engine.Graphics;

namespace Engine.Scenes;

/// <summary>The orientation of particles.</summary>
[ForScripts]
public enum ParticleAlignment
{
    /// <summary>Parallel to the screen.</summary>
    View,

    /// <summary>Aligned with the world's axes.</summary>
    World,

    /// <summary>Aligned with the object's axes.</summary>
    Local,

    /// <summary>Towards the camera's position.</summary>
    Facing,

    /// <summary>Upright in the direction of movement.</summary>
    Velocity,
}

/// <summary>A range from which each particle gets a random value.</summary>
[ForScripts]
public readonly record struct RandomRange(float From, float To)
{
    public static implicit operator RandomRange(float value) => new(value, value);

    public float Pick() => From == To ? From : Dice.Range(From, To);
}

/// <summary>Particles that are emitted at the same time.</summary>
/// <param name="Time">The time since the start of the cycle, in seconds.</param>
[ForScripts]
public readonly record struct Burst(float Time, int Count);

/// <summary>Emits particles, for example for smoke, rain or sparks.</summary>
[ForScripts]
public sealed partial class ParticleSystem : Renderer
{
    /// <summary>Raised when emission has ended and the last particle has disappeared.</summary>
    public event Action<ParticleSystem>? Stopped;

    /// <summary>Whether the system plays when its object becomes active.</summary>
    public bool PlayOnEnabled { get; set; } = true;

    /// <summary>The length of a cycle in seconds.</summary>
    public float Duration { get; set; } = 5;

    public bool Loops { get; set; } = true;

    /// <summary>Whether new particles are emitted. Existing ones aren't affected, and the cycle continues.</summary>
    public bool Emission { get; set; } = true;

    /// <summary>The number of new particles per second.</summary>
    public float Rate { get; set; } = 10;

    public List<Burst> Bursts { get; set; } = [];

    public int MaxCount { get; set; } = 1000;

    /// <summary>In seconds.</summary>
    public RandomRange Lifetime { get; set; } = 5;

    public RandomRange Speed { get; set; } = 5;

    public RandomRange StartSize { get; set; } = 1;

    /// <summary>The height of particles, relative to their width. Greater than 1 for drops and sparks.</summary>
    public float Stretch { get; set; } = 1;

    /// <summary>In degrees, clockwise.</summary>
    public RandomRange StartAngle { get; set; }

    /// <summary>In degrees per second.</summary>
    public RandomRange Spin { get; set; }

    public Color StartColor { get; set; } = Color.White;

    /// <summary>Multiplied with the colour. The curve's time is the particle's age from 0 to 1.</summary>
    public Curve? ColorOverLife { get; set; }

    /// <summary>Multiplied with the size. The curve's time is the particle's age from 0 to 1.</summary>
    public Curve? SizeOverLife { get; set; }

    /// <summary>The maximum distance of new particles from the object, for each of its axes.</summary>
    public Vector3 Area { get; set; }

    /// <summary>Whether the area is an ellipsoid instead of a box.</summary>
    public bool Round { get; set; }

    /// <summary>The initial direction of movement, relative to the object.</summary>
    public Vector3 Direction { get; set; } = Vector3.UnitY;

    /// <summary>The maximum deviation from the direction in degrees. 180 means any direction.</summary>
    public float Spread { get; set; }

    /// <summary>In world units per second squared and in world coordinates, for example for gravity.</summary>
    public Vector3 Acceleration { get; set; }

    /// <summary>Whether particles stay behind when the object moves.</summary>
    public bool InWorldSpace { get; set; }

    public ParticleAlignment Alignment { get; set; }

    /// <summary>The image of the particles. If null, they show the whole texture of the material.</summary>
    public Sprite? Sprite { get; set; }

    /// <summary>False after <see cref="Stop"/>, and when the last particle has disappeared.</summary>
    public bool IsPlaying => phase is Phase.Emitting or Phase.Fading;

    /// <summary>The number of existing particles.</summary>
    public int Count => count;

    /// <summary>Starts a cycle, unless the system is already playing.</summary>
    public void Play(bool withChildren = true) => ForEach(withChildren, static system => system.PlayThis());

    /// <summary>Ends emission. Existing particles stay until the end of their lifetime.</summary>
    public void Stop(bool withChildren = true) => ForEach(withChildren, static system => system.StopThis());

    /// <summary>Removes all particles immediately.</summary>
    public void Clear(bool withChildren = true) => ForEach(withChildren, static system => system.count = 0);

    void ForEach(bool withChildren, Action<ParticleSystem> action)
    {
        action(this);
        if (withChildren)
            ForEachChild(Transform, action);
    }

    static void ForEachChild(Transform parent, Action<ParticleSystem> action)
    {
        for (int i = 0; i < parent.Children.Count; i++)
        {
            var child = parent.Children[i];
            if (child.Object.Get<ParticleSystem>() is { } system)
                action(system);
            ForEachChild(child, action);
        }
    }
}
