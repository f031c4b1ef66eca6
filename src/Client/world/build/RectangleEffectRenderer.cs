/*
 * Builds a flat, textured frame in the local xz plane, one quad per side with mitred corners. The
 * component owns a single mesh: OnWake hands it to the renderer, GetMesh refills it in place, and
 * OnDestroy disposes of it. Changing the line width, size or texture offset rebuilds the mesh at
 * once, while the tint only reaches the renderer's shader values.
 */
using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>A rectangular frame on the ground.</summary>
[ForScripts]
public sealed class RectangleEffectRenderer : Component
{
    static readonly int tint = ShaderValue.Id("_TintColor");

    readonly Mesh mesh = new();
    Vector2 halfSize = Vector2.One;
    Color color = Color.White;

    /// <summary>The line is drawn inside the rectangle, and at most fills it.</summary>
    public float LineWidth
    {
        get;
        set
        {
            field = Math.Clamp(value, 0, Math.Min(halfSize.X, halfSize.Y));
            GetMesh();
        }
    } = 1;

    /// <summary>Half of the size along x and z.</summary>
    public Vector2 RectRaidus
    {
        get => halfSize;
        set
        {
            if (value == halfSize)
                return;
            halfSize = value;
            GetMesh();
        }
    }

    /// <summary>How far the texture is moved outwards, relative to the line width.</summary>
    public float offsetFactor
    {
        get;
        set
        {
            field = value;
            GetMesh();
        }
    } = 0.2f;

    public Color _TintColor
    {
        get => color;
        set
        {
            color = value;
            Object.Get<MeshRenderer>()?.Values().Set(tint, value);
        }
    }

    public MeshRenderer Renderer => Object.GetOrAdd<MeshRenderer>();

    /// <summary>Rebuilds the frame. The texture repeats along the line without distortion.</summary>
    public Mesh GetMesh()
    {
        mesh.Clear();
        // Limited again because the size may have shrunk since LineWidth was set. The stored width
        // stays, so a larger size brings it back.
        float width = Math.Min(LineWidth, Math.Min(halfSize.X, halfSize.Y));
        if (width <= 0)
            return mesh;
        var inner = halfSize - new Vector2(width);
        ReadOnlySpan<Vector2> corners = [new(-1, 1), new(1, 1), new(1, -1), new(-1, -1)];
        for (int i = 0; i < corners.Length; i++)
        {
            var (from, to) = (corners[i], corners[(i + 1) % corners.Length]);
            float length = Vector2.Distance(from * halfSize, to * halfSize);
            // One repetition covers two line widths, rounded to a whole number so that the pattern
            // ends where the next side starts. The width is at most half a side, so there is at
            // least one.
            float repetitions = MathF.Round(length / 2 / width);
            // The inner edge is one width shorter at both ends. With a side of 8 and a width of 1,
            // there are 4 repetitions and the cut is 0.5, so the inner edge runs from 0.5 to 3.5.
            float cut = repetitions * width / length;
            mesh.AddQuad(
                Corner(from * halfSize, 0, 0), Corner(to * halfSize, repetitions, 0),
                Corner(to * inner, repetitions - cut, 1), Corner(from * inner, cut, 1));
        }
        mesh.Changed();
        return mesh;

        Vertex Corner(Vector2 position, float along, float across) =>
            new(new Vector3(position.X, 0, position.Y), new Vector2(along, across + offsetFactor));
    }

    protected override void OnWake() => Renderer.Mesh = GetMesh();

    protected override void OnDestroy() => mesh.Dispose();
}
