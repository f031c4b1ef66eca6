using System.Numerics;
using Engine.Graphics;

namespace Engine.Scenes;

public sealed partial class ParticleSystem
{
    readonly Mesh mesh = new(live: true);
    Particle[] particles = [];
    int count;
    Phase phase;

    /// <summary>Seconds since the start of the round.</summary>
    float time;

    /// <summary>The part of a particle that is due already.</summary>
    float due;

    protected override Material DefaultMaterial => PlainMaterial;

    protected override void OnEnabled()
    {
        base.OnEnabled();
        if (PlayOnEnabled)
            PlayThis();
    }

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
        float passed = Clock.FrameTime;
        if (phase == Phase.Ended || passed == 0)
            return;
        Age(passed);
        if (phase == Phase.Emitting)
            Emit(passed);
        if (phase == Phase.Emitting || count > 0)
            return;
        phase = Phase.Ended;
        Stopped?.Invoke(this);
    }

    void PlayThis()
    {
        if (IsPlaying)
            return;
        phase = Phase.Emitting;
        (time, due) = (0, 0);
    }

    void StopThis()
    {
        if (IsPlaying)
            phase = Phase.Stopped;
    }

    void Age(float passed)
    {
        var acceleration = (InWorldSpace ? Acceleration : Transform.DirectionFromWorld(Acceleration)) * passed;
        int kept = 0;
        for (int i = 0; i < count; i++)
        {
            ref var particle = ref particles[i];
            particle.Age += passed;
            if (particle.Age >= particle.Lifetime)
                continue;
            particle.Velocity += acceleration;
            particle.Position += particle.Velocity * passed;
            particle.Angle += particle.Spin * passed;
            particles[kept++] = particle;
        }
        count = kept;
    }

    void Emit(float passed)
    {
        while (passed > 0 && phase == Phase.Emitting)
        {
            float step = Math.Min(passed, Math.Max(Duration - time, 0));
            float end = time + step;
            foreach (var burst in Bursts)
            {
                // One at the very start of a round belongs to it, one at its very end too.
                if (burst.Time >= time && (burst.Time < end || end >= Duration && burst.Time == end))
                    Add(burst.Count);
            }
            due += Rate * step;
            Add((int)due);
            due -= (int)due;
            passed -= step;
            time = end;
            if (time < Duration)
                continue;
            time = 0;
            if (!Loops || Duration <= 0)
                phase = Phase.Fading;
        }
    }

    void Add(int added)
    {
        if (!Emission)
            return;
        added = Math.Min(added, MaxCount - count);
        if (count + added > particles.Length)
            Array.Resize(ref particles, Math.Max(count + added, particles.Length * 2));
        for (; added > 0; added--)
            particles[count++] = Make();
    }

    Particle Make()
    {
        var place = Area * (Round
            ? Dice.InsideUnitSphere()
            : new Vector3(Dice.Range(-1f, 1), Dice.Range(-1f, 1), Dice.Range(-1f, 1)));
        var velocity = Vary(Direction) * Speed.Pick();
        float size = StartSize.Pick();
        if (InWorldSpace)
        {
            place = Transform.PointToWorld(place);
            velocity = Transform.DirectionToWorld(velocity);
            size *= Math.Abs(Transform.Scale.X);
        }
        return new Particle
        {
            Position = place,
            Velocity = velocity,
            Lifetime = Lifetime.Pick(),
            Size = size,
            Angle = StartAngle.Pick(),
            Spin = Spin.Pick(),
            Color = StartColor.ToVector(),
        };
    }

    Vector3 Vary(Vector3 direction)
    {
        if (direction == Vector3.Zero)
            return direction;
        direction = Vector3.Normalize(direction);
        if (Spread == 0)
            return direction;
        var aside = Vector3.Cross(direction, Dice.InsideUnitSphere());
        if (aside.LengthSquared() < 1e-9f)
            return direction;
        float angle = float.DegreesToRadians(Spread) * MathF.Sqrt(Dice.Value);
        return Vector3.Transform(direction, Quaternion.CreateFromAxisAngle(Vector3.Normalize(aside), angle));
    }

    enum Phase : byte
    {
        /// <summary>Nothing to do; also before the first time.</summary>
        Ended,
        Emitting,

        /// <summary>The last round is over, its particles aren't.</summary>
        Fading,

        /// <summary>As fading, but because somebody wanted it.</summary>
        Stopped,
    }

    /// <summary>Places and speeds are the object's or the world's (see <see cref="InWorldSpace"/>).</summary>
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
