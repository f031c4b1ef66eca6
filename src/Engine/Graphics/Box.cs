/*
 * Stores a pixel rectangle as corner plus size, so X + Width is the first column outside it.
 */
namespace Engine.Graphics;

/// <summary>A rectangle in pixels. The y-axis points down.</summary>
[ForScripts]
public readonly record struct Box(int X, int Y, int Width, int Height)
{
    public bool Empty => Width <= 0 || Height <= 0;

    public Box Intersect(Box other)
    {
        int x = Math.Max(X, other.X);
        int y = Math.Max(Y, other.Y);
        int right = Math.Min(X + Width, other.X + other.Width);
        int bottom = Math.Min(Y + Height, other.Y + other.Height);
        // x 0 to 10 and 20 to 30 give 10 - 20, clamped to width 0.
        return new Box(x, y, Math.Max(0, right - x), Math.Max(0, bottom - y));
    }
}
