using System.Numerics;
using Engine.Graphics;

namespace Engine.Scenes;

public sealed partial class ParticleSystem
{
    protected internal override Mesh? Show(Camera camera, out Matrix4x4 world)
    {
        // Seen from the object's place, but along the world's axes: precise far from the middle of the world too.
        var origin = Transform.Position;
        world = Matrix4x4.CreateTranslation(origin);
        if (count == 0)
            return null;
        mesh.Clear();
        var toWorld = InWorldSpace ? Matrix4x4.Identity : Transform.World;
        toWorld.Translation -= origin;
        float scale = InWorldSpace ? 1 : Math.Abs(Transform.Scale.X);
        var corners = Sprite?.Corners ?? SpriteCorners.Whole;
        if (Sprite != null)
            Values().Set(MainTexture, Sprite.Texture);

        var eye = camera.Transform.Position - origin;
        var rotation = Alignment switch
        {
            ParticleAlignment.World => Quaternion.Identity,
            ParticleAlignment.Local => Transform.Rotation,
            _ => camera.Transform.Rotation,
        };
        var right = Vector3.Transform(Vector3.UnitX, rotation);
        var up = Vector3.Transform(Vector3.UnitY, rotation);
        for (int i = 0; i < count; i++)
        {
            ref readonly var particle = ref particles[i];
            var place = Vector3.Transform(particle.Position, toWorld);
            if (Alignment == ParticleAlignment.Facing)
                (right, up) = Axes(place - eye, camera.Transform.Up);
            else if (Alignment == ParticleAlignment.Velocity)
                (right, up) = Upright(place - eye, Vector3.TransformNormal(particle.Velocity, toWorld));
            Add(particle, place, right, up, scale, corners);
        }
        return mesh;
    }

    void Add(in Particle particle, Vector3 place, Vector3 right, Vector3 up, float scale, in SpriteCorners corners)
    {
        float life = particle.Age / particle.Lifetime;
        float size = particle.Size * scale * 0.5f * (SizeOverLife?.At(life).X ?? 1);
        uint color = Color.Pack(particle.Color * (ColorOverLife?.At(life) ?? Vector4.One));
        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(particle.Angle));
        var toRight = (right * cos - up * sin) * size;
        var toTop = (right * sin + up * cos) * (size * Stretch);
        mesh.AddQuad(
            new Vertex(place - toRight + toTop, corners.TopLeft, color),
            new Vertex(place + toRight + toTop, corners.TopRight, color),
            new Vertex(place + toRight - toTop, corners.BottomRight, color),
            new Vertex(place - toRight - toTop, corners.BottomLeft, color));
    }

    /// <summary>Right and up of a picture that is looked at from there.</summary>
    static (Vector3 Right, Vector3 Up) Axes(Vector3 look, Vector3 up)
    {
        var right = Vector3.Normalize(Vector3.Cross(up, look));
        return (right, Vector3.Normalize(Vector3.Cross(look, right)));
    }

    static (Vector3 Right, Vector3 Up) Upright(Vector3 look, Vector3 along)
    {
        var right = Vector3.Cross(along, look);
        return right.LengthSquared() < 1e-12f
            ? (Vector3.Zero, Vector3.Zero)
            : (Vector3.Normalize(right), Vector3.Normalize(along));
    }
}
