using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>A frame on the ground around a rectangle.</summary>
[ForScripts]
public sealed class RectangleEffectRenderer : Component
{
    static readonly int tint = ShaderValue.Number("_TintColor");

    readonly Mesh mesh = new();
    Vector2 halfSize;
    Color color = Color.White;

    /// <summary>It reaches inwards.</summary>
    public float LineWidth
    {
        get;
        set
        {
            field = value;
            Draw();
        }
    } = 1;

    /// <summary>Half its sides, along x and z.</summary>
    public Vector2 RectRaidus
    {
        get => halfSize;
        set
        {
            if (value == halfSize)
                return;
            halfSize = value;
            Draw();
        }
    }

    public Color _TintColor
    {
        get => color;
        set
        {
            color = value;
            Object.Get<MeshRenderer>()?.Values().Set(tint, value);
        }
    }

    protected override void OnWake() => Object.GetOrAdd<MeshRenderer>().Mesh = mesh;

    protected override void OnDestroy() => mesh.Dispose();

    /// <summary>Its picture is repeated along the line, each time as long as the line is wide.</summary>
    void Draw()
    {
        mesh.Clear();
        float width = Math.Min(LineWidth, Math.Min(halfSize.X, halfSize.Y));
        if (width <= 0)
            return;
        var inner = halfSize - new Vector2(width);
        ReadOnlySpan<Vector2> corners = [new(-1, 1), new(1, 1), new(1, -1), new(-1, -1)];
        for (int i = 0; i < corners.Length; i++)
        {
            var (from, to) = (corners[i], corners[(i + 1) % corners.Length]);
            float length = Vector2.Distance(from * halfSize, to * halfSize);
            float times = MathF.Round(length / 2 / width);
            float cut = times * width / length;
            mesh.AddQuad(
                Corner(from * halfSize, 0, 1), Corner(to * halfSize, times, 1),
                Corner(to * inner, times - cut, 0), Corner(from * inner, cut, 0));
        }
        mesh.Changed();

        static Vertex Corner(Vector2 place, float along, float across) => new(new Vector3(place.X, 0, place.Y), new Vector2(along, across));
    }
}
