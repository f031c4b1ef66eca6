/*
 * Simulates the particles and runs the cycle that emits them. OnFrame ages and moves existing
 * particles first and then emits, so new ones start with age 0. The first count entries of the
 * array are the living particles, and later entries are leftovers. The phase goes from Emitting to
 * Fading when the last cycle ends, or to Stopped through StopThis, and becomes Ended once no
 * particles remain.
 */
using System.Numerics;
using Engine.Graphics;

namespace Engine.Scenes;

public sealed partial class ParticleSystem
{
    readonly Mesh mesh = new(live: true);
    Particle[] particles = [];
    int count;
    Phase phase;

    /// <summary>The time since the start of the cycle, in seconds.</summary>
    float time;

    /// <summary>The fraction of a particle that is still to be emitted, because only whole particles can be.</summary>
    float pendingFraction;

    protected override Material DefaultMaterial => PlainMaterial;

    protected override void OnEnabled()
    {
        base.OnEnabled();
        if (PlayOnEnabled)
            PlayThis();
    }

    /// <summary>
    /// Drops the particles at once and doesn't raise Stopped.
    /// </summary>
    protected override void OnDisabled()
    {
        base.OnDisabled();
        (phase, count) = (Phase.Ended, 0);
    }

    protected override void OnDestroy()
    {
        mesh.Dispose();
        Stopped = null;
    }

    protected override void OnFrame()
    {
        float deltaTime = Clock.FrameTime;
        if (phase == Phase.Ended || deltaTime == 0)
            return;
        UpdateParticles(deltaTime);
        if (phase == Phase.Emitting)
            Emit(deltaTime);
        if (phase == Phase.Emitting || count > 0)
            return;
        // Set before the event, so that a handler can call Play. While Fading, PlayThis would
        // return without effect.
        phase = Phase.Ended;
        Stopped?.Invoke(this);
    }

    void PlayThis()
    {
        // After StopThis this is false, so a new cycle can start while old particles remain.
        if (IsPlaying)
            return;
        phase = Phase.Emitting;
        (time, pendingFraction) = (0, 0);
    }

    void StopThis()
    {
        // Without this check, stopping an ended system would make OnFrame raise the event again.
        if (IsPlaying)
            phase = Phase.Stopped;
    }

    void UpdateParticles(float deltaTime)
    {
        var acceleration = (InWorldSpace ? Acceleration : Transform.DirectionFromWorld(Acceleration)) * deltaTime;
        // Survivors move down over expired particles and keep their order. If the second of three
        // expires, the third moves to index 1 and count becomes 2.
        int kept = 0;
        for (int i = 0; i < count; i++)
        {
            ref var particle = ref particles[i];
            particle.Age += deltaTime;
            if (particle.Age >= particle.Lifetime)
                continue;
            particle.Velocity += acceleration;
            particle.Position += particle.Velocity * deltaTime;
            particle.Angle += particle.Spin * deltaTime;
            particles[kept++] = particle;
        }
        count = kept;
    }

    void Emit(float deltaTime)
    {
        // Splits the frame where a cycle ends. With a Duration of 5, a time of 4.9 and a frame of
        // 0.3 seconds, the steps are 0.1 and then 0.2 in the next cycle.
        while (deltaTime > 0 && phase == Phase.Emitting)
        {
            // The remaining time is negative if Duration was lowered during the cycle. The step is
            // then 0 and the cycle ends.
            float step = Math.Min(deltaTime, Math.Max(Duration - time, 0));
            float end = time + step;
            // The end of a step is otherwise exclusive, so that a burst between two steps is
            // emitted only once, by the later one.
            foreach (var burst in Bursts)
            {
                // Bursts at the start and at the end of a cycle both belong to it.
                if (burst.Time >= time && (burst.Time < end || end >= Duration && burst.Time == end))
                    Add(burst.Count);
            }
            // At a rate of 10 and steps of 0.016, this grows by 0.16. The seventh step reaches
            // 1.12, emits one particle and keeps 0.12.
            pendingFraction += Rate * step;
            Add((int)pendingFraction);
            pendingFraction -= (int)pendingFraction;
            deltaTime -= step;
            time = end;
            if (time < Duration)
                continue;
            time = 0;
            // Without a positive duration each step would be 0, and a looping system would never
            // leave this loop.
            if (!Loops || Duration <= 0)
                phase = Phase.Fading;
        }
    }

    void Add(int added)
    {
        if (!Emission)
            return;
        // Negative if MaxCount was lowered below count. Nothing is added then, and existing
        // particles live on.
        added = Math.Min(added, MaxCount - count);
        if (count + added > particles.Length)
            Array.Resize(ref particles, Math.Max(count + added, particles.Length * 2));
        for (; added > 0; added--)
            particles[count++] = CreateParticle();
    }

    Particle CreateParticle()
    {
        // Area is half the box's size: 2 gives positions from -2 to 2.
        var position = Area * (Round
            ? Dice.InsideUnitSphere()
            : new Vector3(Dice.Range(-1f, 1), Dice.Range(-1f, 1), Dice.Range(-1f, 1)));
        var velocity = Randomize(Direction) * Speed.Pick();
        float size = StartSize.Pick();
        // Converted once at creation, so later movement of the object has no effect on the
        // particle.
        if (InWorldSpace)
        {
            position = Transform.PointToWorld(position);
            velocity = Transform.DirectionToWorld(velocity);
            size *= Math.Abs(Transform.Scale.X);
        }
        return new Particle
        {
            Position = position,
            Velocity = velocity,
            Lifetime = Lifetime.Pick(),
            Size = size,
            Angle = StartAngle.Pick(),
            Spin = Spin.Pick(),
            Color = StartColor.ToVector(),
        };
    }

    Vector3 Randomize(Vector3 direction)
    {
        if (direction == Vector3.Zero)
            return direction;
        direction = Vector3.Normalize(direction);
        if (Spread == 0)
            return direction;
        // A random axis perpendicular to the direction. It is nearly zero if both vectors are
        // almost parallel, and can't be normalized then.
        var axis = Vector3.Cross(direction, Dice.InsideUnitSphere());
        if (axis.LengthSquared() < 1e-9f)
            return direction;
        // The square root keeps particles from crowding around the centre. With a Spread of 30, a
        // value of 0.25 gives 15 degrees, not 7.5.
        float angle = float.DegreesToRadians(Spread) * MathF.Sqrt(Dice.Value);
        return Vector3.Transform(direction, Quaternion.CreateFromAxisAngle(Vector3.Normalize(axis), angle));
    }

    enum Phase : byte
    {
        /// <summary>Not playing.</summary>
        Ended,
        Emitting,

        /// <summary>Emission has ended, but there are still particles.</summary>
        Fading,

        /// <summary>Like <see cref="Fading"/>, but after <see cref="Stop"/>: the system no longer counts as playing.</summary>
        Stopped,
    }

    /// <summary>
    /// Positions and velocities are in local or world coordinates, depending on <see cref="InWorldSpace"/>.
    /// </summary>
    struct Particle
    {
        public Vector3 Position;
        public Vector3 Velocity;
        public float Age;
        public float Lifetime;
        public float Size;
        public float Angle;
        public float Spin;
        public Vector4 Color;
    }
}
