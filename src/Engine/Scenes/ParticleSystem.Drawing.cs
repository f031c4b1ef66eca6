/*
 * Builds one camera-dependent quad per living particle. GetMesh refills the one reused mesh on
 * each call, so its content lasts only until the next call. It chooses the axes of the quads from
 * Alignment, and Add then applies size, colour and angle. Drawing only reads the particles;
 * OnFrame moves and removes them.
 */
using System.Numerics;
using Engine.Graphics;

namespace Engine.Scenes;

public sealed partial class ParticleSystem
{
    protected internal override Mesh? GetMesh(Camera camera, out Matrix4x4 world)
    {
        // Use coordinates relative to the object to stay precise far from the world's origin.
        var origin = Transform.Position;
        world = Matrix4x4.CreateTranslation(origin);
        if (count == 0)
            return null;
        mesh.Clear();
        var toWorld = InWorldSpace ? Matrix4x4.Identity : Transform.World;
        // The world matrix adds the origin back. With an origin of (1000, 0, 0), a world-space
        // particle at (1001, 0, 0) gets the vertex position (1, 0, 0).
        toWorld.Translation -= origin;
        // World-space particles got the object's scale in CreateParticle, so it must not be
        // applied twice.
        float scale = InWorldSpace ? 1 : Math.Abs(Transform.Scale.X);
        var corners = Sprite?.Corners ?? SpriteCorners.Whole;
        if (Sprite != null)
            Values().Set(MainTexture, Sprite.Texture);

        var cameraPosition = camera.Transform.Position - origin;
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
            var position = Vector3.Transform(particle.Position, toWorld);
            if (Alignment == ParticleAlignment.Facing)
                (right, up) = Axes(position - cameraPosition, camera.Transform.Up);
            else if (Alignment == ParticleAlignment.Velocity)
                (right, up) = AxesAlong(position - cameraPosition, Vector3.TransformNormal(particle.Velocity, toWorld));
            Add(particle, position, right, up, scale, corners);
        }
        return mesh;
    }

    void Add(in Particle particle, Vector3 position, Vector3 right, Vector3 up, float scale, in SpriteCorners corners)
    {
        float life = particle.Age / particle.Lifetime;
        // Half the width, because the corners lie on both sides of the centre.
        float size = particle.Size * scale * 0.5f * (SizeOverLife?.At(life).X ?? 1);
        uint color = Color.Pack(particle.Color * (ColorOverLife?.At(life) ?? Vector4.One));
        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(particle.Angle));
        // Positive angles turn clockwise: at 90 degrees, toRight points down and toTop points
        // right. Stretch applies after the turn, so it follows the particle's own height.
        var toRight = (right * cos - up * sin) * size;
        var toTop = (right * sin + up * cos) * (size * Stretch);
        mesh.AddQuad(
            new Vertex(position - toRight + toTop, corners.TopLeft, color),
            new Vertex(position + toRight + toTop, corners.TopRight, color),
            new Vertex(position + toRight - toTop, corners.BottomRight, color),
            new Vertex(position - toRight - toTop, corners.BottomLeft, color));
    }

    /// <summary>Returns the axes of a quad that faces the viewer.</summary>
    static (Vector3 Right, Vector3 Up) Axes(Vector3 viewDirection, Vector3 up)
    {
        // The given up vector is only a hint. The second cross product makes the result
        // perpendicular to the view direction.
        var right = Vector3.Normalize(Vector3.Cross(up, viewDirection));
        return (right, Vector3.Normalize(Vector3.Cross(viewDirection, right)));
    }

    static (Vector3 Right, Vector3 Up) AxesAlong(Vector3 viewDirection, Vector3 velocity)
    {
        var right = Vector3.Cross(velocity, viewDirection);
        // A particle that rests or moves straight along the view direction has no usable right
        // axis. Zero axes shrink its quad to a point, where normalizing could yield NaN.
        return right.LengthSquared() < 1e-12f
            ? (Vector3.Zero, Vector3.Zero)
            : (Vector3.Normalize(right), Vector3.Normalize(velocity));
    }
}
