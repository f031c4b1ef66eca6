using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>
/// Draws a ring in the local x-y plane, with a radius of half a unit. Its width and the density of its texture don't change with the
/// scale of the object.
/// </summary>
public sealed class CircleEffectRenderer : Component
{
    const float Radius = 0.5f;

    static readonly int tint = ShaderValue.Id("_TintColor");
    static readonly int tiling = ShaderValue.Id("_MainTex_ST");

    readonly Mesh mesh = new();
    float scale;
    float width = 0.3f;
    Color color = Color.White;

    /// <summary>The number of segments of the ring.</summary>
    public int step { get; set; } = 144;

    /// <summary>The number of segments that one repetition of the texture covers on a small ring.</summary>
    public int uvCycle { get; set; } = 24;

    /// <summary>The diameter of a small ring, in world units. On a ring twice as large, the texture repeats twice as often.</summary>
    public float tilingFactor { get; set; } = 3;

    /// <summary>How far the texture is moved across the ring, relative to the ring's width.</summary>
    public float offsetFactor { get; set; } = 0.65f;

    public Color _TintColor
    {
        get => color;
        set
        {
            color = value;
            Renderer.Values().Set(tint, value);
        }
    }

    /// <summary>The object's scale in the world, for which the ring was drawn.</summary>
    public float Scale
    {
        get => scale;
        set
        {
            if (value == scale)
                return;
            scale = value;
            GetMesh();
            Renderer.Values().Set(tiling, new Vector4(MathF.Ceiling(value / tilingFactor), 1, 0, offsetFactor));
        }
    }

    /// <summary>Half of the ring's width in world units, up to 0.5.</summary>
    public float Width
    {
        get => width;
        set
        {
            width = Math.Clamp(value, 0, Radius);
            GetMesh();
        }
    }

    MeshRenderer Renderer => Object.GetOrAdd<MeshRenderer>();

    /// <summary>Rebuilds the mesh.</summary>
    public Mesh GetMesh()
    {
        mesh.Clear();
        if (scale == 0)
            return mesh;
        float segmentAngle = MathF.Tau / step;
        float inner = Radius - 2 * width / scale;
        for (int i = 0; i < step; i++)
        {
            float angle = (i - 0.5f) * segmentAngle;
            float nextAngle = angle + segmentAngle;
            float u = i % uvCycle / (float)uvCycle;
            float nextU = u + 1f / uvCycle;
            mesh.AddQuad(
                Corner(inner, angle, u, 0), Corner(Radius, angle, u, 1), Corner(Radius, nextAngle, nextU, 1),
                Corner(inner, nextAngle, nextU, 0));
        }
        mesh.Changed();
        return mesh;
    }

    protected override void OnWake() => Renderer.Mesh = mesh;

    protected override void OnFrame()
    {
        if (Renderer.Material == null)
            return;
        float size = 1;
        for (var transform = Transform; transform != null; transform = transform.Parent)
            size *= transform.LocalScale.X;
        Scale = size;
    }

    protected override void OnDestroy() => mesh.Dispose();

    static Vertex Corner(float distance, float angle, float u, float v) =>
        new(new Vector3(distance * MathF.Cos(angle), distance * MathF.Sin(angle), 0), new Vector2(u, v));
}
