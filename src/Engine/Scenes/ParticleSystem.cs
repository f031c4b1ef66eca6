using System.Numerics;
using Engine.Graphics;

namespace Engine.Scenes;

/// <summary>How the quads of particles are turned.</summary>
[ForScripts]
public enum ParticleAlignment
{
    /// <summary>Flat against the picture.</summary>
    View,

    /// <summary>As the world's axes.</summary>
    World,

    /// <summary>As the object.</summary>
    Local,

    /// <summary>To the place of the camera.</summary>
    Facing,

    /// <summary>Upright along the way they fly.</summary>
    Velocity,
}

/// <summary>A value that each particle gets by chance.</summary>
[ForScripts]
public readonly record struct RandomRange(float From, float To)
{
    public static implicit operator RandomRange(float value) => new(value, value);

    public float Pick() => From == To ? From : Dice.Range(From, To);
}

/// <summary>Particles that are all emitted at once.</summary>
/// <param name="Time">Seconds after the start of each round.</param>
[ForScripts]
public readonly record struct Burst(float Time, int Count);

/// <summary>Many small pictures that are born, fly and fade: smoke, rain, sparks.</summary>
[ForScripts]
public sealed partial class ParticleSystem : Renderer
{
    /// <summary>Told when it has ended: no longer emitting, and the last particle gone.</summary>
    public event Action<ParticleSystem>? Stopped;

    /// <summary>Plays whenever its object becomes active.</summary>
    public bool PlayOnEnabled { get; set; } = true;

    /// <summary>Seconds of emission in a round.</summary>
    public float Duration { get; set; } = 5;

    /// <summary>Begins again after each round.</summary>
    public bool Loops { get; set; } = true;

    /// <summary>Off lets the living ones end and makes no new ones, while time goes on.</summary>
    public bool Emission { get; set; } = true;

    /// <summary>New particles a second.</summary>
    public float Rate { get; set; } = 10;

    public List<Burst> Bursts { get; set; } = [];

    public int MaxCount { get; set; } = 1000;

    /// <summary>Seconds that each lives.</summary>
    public RandomRange Lifetime { get; set; } = 5;

    public RandomRange Speed { get; set; } = 5;

    public RandomRange StartSize { get; set; } = 1;

    /// <summary>Height of a particle as a part of its width; above 1 for drops and sparks.</summary>
    public float Stretch { get; set; } = 1;

    /// <summary>In degrees, clockwise.</summary>
    public RandomRange StartAngle { get; set; }

    /// <summary>Degrees a second.</summary>
    public RandomRange Spin { get; set; }

    public Color StartColor { get; set; } = Color.White;

    /// <summary>Multiplies the colour; over the life from 0 to 1.</summary>
    public Curve? ColorOverLife { get; set; }

    /// <summary>Multiplies the size; over the life from 0 to 1.</summary>
    public Curve? SizeOverLife { get; set; }

    /// <summary>How far from the object's place they are born, along its axes.</summary>
    public Vector3 Area { get; set; }

    /// <summary>The area is a ball or a disc instead of a box.</summary>
    public bool Round { get; set; }

    /// <summary>Where they fly, seen from the object.</summary>
    public Vector3 Direction { get; set; } = Vector3.UnitY;

    /// <summary>How far the direction varies, in degrees; 180 is everywhere.</summary>
    public float Spread { get; set; }

    /// <summary>World units a second, each second, in the world's directions.</summary>
    public Vector3 Acceleration { get; set; }

    /// <summary>Particles stay where they are when the object moves on.</summary>
    public bool InWorldSpace { get; set; }

    public ParticleAlignment Alignment { get; set; }

    /// <summary>The picture of each; without it they show the whole of the material's texture.</summary>
    public Sprite? Sprite { get; set; }

    /// <summary>From <see cref="Play"/> until it was stopped, or its last particle ended.</summary>
    public bool IsPlaying => phase is Phase.Emitting or Phase.Fading;

    /// <summary>How many particles live.</summary>
    public int Count => count;

    /// <summary>Begins a round, unless it is playing.</summary>
    public void Play(bool withChildren = true) => Each(withChildren, static system => system.PlayThis());

    /// <summary>Emits no more; the living particles end in their time.</summary>
    public void Stop(bool withChildren = true) => Each(withChildren, static system => system.StopThis());

    /// <summary>Removes the living particles at once.</summary>
    public void Clear(bool withChildren = true) => Each(withChildren, static system => system.count = 0);

    void Each(bool withChildren, Action<ParticleSystem> act)
    {
        act(this);
        if (withChildren)
            EachBelow(Transform, act);
    }

    static void EachBelow(Transform parent, Action<ParticleSystem> act)
    {
        for (int i = 0; i < parent.Children.Count; i++)
        {
            var child = parent.Children[i];
            if (child.Object.Get<ParticleSystem>() is { } system)
                act(system);
            EachBelow(child, act);
        }
    }
}
