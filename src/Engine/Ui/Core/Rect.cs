/*
 * Holds the rectangle arithmetic for layout, clipping and meshes. Sizes aren't checked, so
 * FromEdges returns a negative size when the edges are swapped, and callers have to test for that.
 */
using System.Numerics;

namespace Engine.Ui;

/// <summary>A rectangle. The y-axis points down.</summary>
[ForScripts]
public readonly record struct Rect(float X, float Y, float Width, float Height)
{
    public float Right => X + Width;

    public float Bottom => Y + Height;

    public Vector2 Position => new(X, Y);

    public Vector2 Size => new(Width, Height);

    public static Rect FromEdges(float left, float top, float right, float bottom) =>
        new(left, top, right - left, bottom - top);

    /// <summary>
    /// The right and bottom edges are excluded, so a point on the border between two adjacent
    /// rectangles belongs to just one of them.
    /// </summary>
    public bool Contains(Vector2 point) =>
        point.X >= X && point.Y >= Y && point.X < Right && point.Y < Bottom;

    /// <summary>
    /// Rectangles that merely touch don't overlap.
    /// </summary>
    public bool Overlaps(Rect other) =>
        X < other.Right && other.X < Right && Y < other.Bottom && other.Y < Bottom;

    public Rect Union(Rect other) => FromEdges(
        Math.Min(X, other.X), Math.Min(Y, other.Y), Math.Max(Right, other.Right), Math.Max(Bottom, other.Bottom));

    /// <summary>Returns the bounding box of the transformed rectangle.</summary>
    public Rect Transform(in Matrix3x2 matrix)
    {
        var a = Vector2.Transform(new Vector2(X, Y), matrix);
        var b = Vector2.Transform(new Vector2(Right, Y), matrix);
        var c = Vector2.Transform(new Vector2(X, Bottom), matrix);
        var d = Vector2.Transform(new Vector2(Right, Bottom), matrix);
        // A rotation or mirroring can make any corner the outermost one, so all four are compared.
        // A square of 10 turned by 45 degrees gets a box about 14.1 wide.
        var min = Vector2.Min(Vector2.Min(a, b), Vector2.Min(c, d));
        var max = Vector2.Max(Vector2.Max(a, b), Vector2.Max(c, d));
        return FromEdges(min.X, min.Y, max.X, max.Y);
    }
}

/// <summary>The distances from the four edges of a rectangle.</summary>
[ForScripts]
public readonly record struct Margin(float Left, float Top, float Right, float Bottom);
