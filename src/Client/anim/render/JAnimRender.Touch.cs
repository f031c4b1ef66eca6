/*
 * Tests a ray against the figure's drawn pixels. IsDrawnAt moves the ray into the mesh's space,
 * finds where it crosses an image's plane, and lets IsSolid read that one pixel's alpha through
 * the GPU. The first solid image in mesh order ends the search, so the distance only counts when
 * the result is true.
 */
using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

public sealed partial class JAnimRender
{
    /// <summary>Pixels with less alpha belong to a soft shadow.</summary>
    const byte MinAlpha = 64;

    /// <summary>Whether a ray hits an image of the figure, and not a gap in it.</summary>
    public bool IsDrawnAt(in Ray ray, out float distance)
    {
        distance = 0;
        if (meshRenderer is not { Alive: true, Mesh: { } mesh })
            return false;
        var fromWorld = Object.Transform.FromWorld;
        var local = new Ray(Vector3.Transform(ray.Origin, fromWorld), Vector3.TransformNormal(ray.Direction, fromWorld));
        foreach (var entry in MeshColorIndex)
        {
            var (first, count) = mesh.SubMeshes[entry.mIdx];
            for (int i = first; i < first + count; i += 6)
            {
                // The mesh adds the corners clockwise, from the bottom left.
                var corner = mesh.Vertices[mesh.Indices[i]];
                var (top, right) = (mesh.Vertices[mesh.Indices[i + 1]], mesh.Vertices[mesh.Indices[i + 5]]);
                // A ray parallel to the image gives infinity or NaN here, which fails the range
                // checks below.
                distance = (corner.Position.Z - local.Origin.Z) / local.Direction.Z;
                var hit = local.At(distance) - corner.Position;
                var (up, across) = (top.Position - corner.Position, right.Position - corner.Position);
                // Solves hit = x * across + y * up. With across (2, 0), up (0, 4) and hit (1, 1),
                // area is 8, x 0.5 and y 0.25.
                float area = across.X * up.Y - across.Y * up.X;
                float x = (hit.X * up.Y - hit.Y * up.X) / area;
                float y = (across.X * hit.Y - across.Y * hit.X) / area;
                if (x is >= 0 and < 1 && y is >= 0 and < 1
                    && IsSolid(entry.mTex, corner.Uv + (right.Uv - corner.Uv) * x + (top.Uv - corner.Uv) * y))
                    return true;
            }
        }
        return false;
    }

    static bool IsSolid(Texture texture, Vector2 uv)
    {
        int x = Math.Clamp((int)(uv.X * texture.Width), 0, texture.Width - 1);
        // V counts from the bottom, rows from the top: at height 8, V 0.25 gives row 6, and V 0
        // gives 8, clamped to 7.
        int y = Math.Clamp((int)((1 - uv.Y) * texture.Height), 0, texture.Height - 1);
        Span<byte> pixel = stackalloc byte[texture.BytesPerPixel];
        texture.Gpu.Read(texture, new Box(x, y, 1, 1), pixel);
        return pixel[^1] >= MinAlpha;
    }
}
