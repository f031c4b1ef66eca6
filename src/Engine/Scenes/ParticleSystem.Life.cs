using System.Numerics;
using Engine.Graphics;

namespace Engine.Scenes;

public sealed partial class ParticleSystem
{
    readonly Mesh mesh = new(live: true);
    Particle[] particles = [];
    int count;
    bool playing;

    /// <summary>Played, and its end not yet told.</summary>
    bool endOpen;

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
        (playing, endOpen, count) = (false, false, 0);
    }

    protected override void OnDestroy() => mesh.Dispose();

    protected override void OnFrame()
    {
        float passed = Clock.FrameTime;
        if (!endOpen || passed == 0)
            return;
        Age(passed);
        if (playing)
            Emit(passed);
        if (playing || count > 0)
            return;
        endOpen = false;
        Stopped?.Invoke(this);
    }

    void PlayThis()
    {
        if (playing)
            return;
        (playing, endOpen) = (true, true);
        (time, due) = (0, 0);
    }

    void Age(float passed)
    {
        int kept = 0;
        for (int i = 0; i < count; i++)
        {
            ref var particle = ref particles[i];
            particle.Age += passed;
            if (particle.Age >= particle.Lifetime)
                continue;
            particle.Velocity += particle.Acceleration * passed;
            particle.Position += particle.Velocity * passed;
            particle.Angle += particle.Spin * passed;
            particles[kept++] = particle;
        }
        count = kept;
    }

    void Emit(float passed)
    {
        while (passed > 0 && playing)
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
            playing = Loops && Duration > 0;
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
        var acceleration = Acceleration;
        float size = StartSize.Pick();
        if (InWorldSpace)
        {
            place = Transform.PointToWorld(place);
            velocity = Transform.DirectionToWorld(velocity);
            size *= Math.Abs(Transform.Scale.X);
        }
        else
        {
            acceleration = Transform.DirectionFromWorld(acceleration);
        }
        return new Particle
        {
            Position = place,
            Velocity = velocity,
            Acceleration = acceleration,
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

    /// <summary>Places and speeds are the object's or the world's (see <see cref="InWorldSpace"/>).</summary>
    struct Particle
    {
        public Vector3 Position;
        public Vector3 Velocity;
        public Vector3 Acceleration;
        public float Age;
        public float Lifetime;
        public float Size;
        public float Angle;
        public float Spin;
        public Vector4 Color;
    }
}
