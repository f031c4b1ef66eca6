/*
 * Draws a rectangle, rounded rectangle or ellipse as a mesh with an optional fill and line. Draw
 * only stores the shape and marks the mesh dirty; FillMesh builds the geometry from the stored
 * values and the current size. Rounded rectangles and ellipses share RoundedOutline, since an
 * ellipse is a rectangle whose corner radii are half its size.
 */
using System.Numerics;
using Engine.Graphics;

namespace Engine.Ui;

[ForScripts]
public enum ShapeKind
{
    None,
    Rectangle,
    Ellipse,
}

[ForScripts]
public sealed class ShapeDisplay : DisplayObject
{
    /// <summary>
    /// The number of points per rounded corner, up to the radius below. Larger corners get more points to stay smooth.
    /// </summary>
    const int CornerSteps = 8;
    const float MaxSimpleRadius = 70;

    public ShapeKind Kind { get; private set; }

    public Color FillColor { get; private set; }

    public float LineWidth { get; private set; }

    public Color LineColor { get; private set; }

    /// <summary>The radius of a rectangle's corners.</summary>
    public float Radius { get; private set; }

    public void Draw(ShapeKind kind, Color fill, float lineWidth = 0, Color lineColor = default, float radius = 0)
    {
        (Kind, FillColor, LineWidth, LineColor, Radius) = (kind, fill, lineWidth, lineColor, radius);
        MarkMeshDirty();
    }

    protected override void FillMesh(Mesh into)
    {
        if (Kind == ShapeKind.None || Size.X <= 0 || Size.Y <= 0)
            return;
        if (Kind == ShapeKind.Rectangle && Radius == 0 && LineWidth == 0)
        {
            into.AddArea(new Rect(0, 0, Size.X, Size.Y), FillColor);
            return;
        }
        // The radius is limited per axis to half the size, so that corners can't overlap: radius
        // 30 on a 100 by 20 rectangle gives corners of 30 by 10.
        ReadOnlySpan<Vector2> points = Kind switch
        {
            ShapeKind.Ellipse => RoundedOutline(Size / 2),
            _ when Radius > 0 => RoundedOutline(Vector2.Min(new Vector2(Radius), Size / 2)),
            _ => new[] { Vector2.Zero, new Vector2(Size.X, 0), Size, new Vector2(0, Size.Y) },
        };
        if (FillColor.A > 0)
            into.AddConvex(points, FillColor);
        if (LineWidth > 0)
            into.AddOutline(points, LineWidth, LineColor);
    }

    /// <summary>Returns the outline of a rectangle with rounded corners.</summary>
    ReadOnlySpan<Vector2> RoundedOutline(Vector2 radius)
    {
        float size = Math.Max(1, Math.Max(radius.X, radius.Y) / MaxSimpleRadius);
        // The number of points grows with the root of the radius: up to 70 a corner has 8, at 280
        // it has 8 * sqrt(4) = 16.
        int steps = (int)(CornerSteps * MathF.Sqrt(size));
        var points = new Vector2[4 * steps];
        int count = 0;
        Vector2[] centers =
        [
            radius, new Vector2(Size.X - radius.X, radius.Y), Size - radius, new Vector2(radius.X, Size.Y - radius.Y),
        ];
        for (int i = 0; i < points.Length; i++)
        {
            int corner = i / steps;
            // Corner 0 turns from 180 to 270 degrees, and each next corner continues a quarter
            // turn further. Dividing by steps - 1 puts points on both ends of the arc, where the
            // straight edges begin.
            float angle = (corner + 2 + i % steps / (steps - 1f)) * MathF.PI / 2;
            var point = centers[corner] + new Vector2(MathF.Cos(angle), MathF.Sin(angle)) * radius;

            // Skip duplicate points. They occur if the corners leave no straight edge between them.
            if (count == 0 || (Differ(point, points[count - 1]) && Differ(point, points[0])))
                points[count++] = point;
        }
        return points.AsSpan(0, count);

        static bool Differ(Vector2 a, Vector2 b) => Vector2.DistanceSquared(a, b) > 0.0001f;
    }
}
