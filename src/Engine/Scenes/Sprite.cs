using System.Numerics;
using Engine.Graphics;

namespace Engine.Scenes;

/// <summary>A part of a texture. It may be rotated, and its transparent borders may have been trimmed.</summary>
/// <param name="area">The area in the texture, in pixels from the top left.</param>
[ForScripts]
public sealed class Sprite(Texture texture, Box area)
{
    public string Name { get; init; } = "";

    public Texture Texture { get; } = texture;

    public Box Area { get; } = area;

    /// <summary>Whether the sprite is rotated clockwise by 90 degrees in the texture.</summary>
    public bool Rotated { get; init; }

    /// <summary>
    /// The size in pixels before the transparent borders were trimmed. Null means that nothing was trimmed.
    /// </summary>
    public Vector2? SourceSize { get; init; }

    /// <summary>The width of the trimmed borders at the left and the top.</summary>
    public Vector2 Offset { get; init; }

    /// <summary>The point at the object's position, from 0,0 at the bottom left to 1,1.</summary>
    public Vector2 Pivot { get; init; } = new(0.5f);

    public float PixelsPerUnit { get; init; } = 100;

    /// <summary>The size in world units, including the trimmed borders.</summary>
    public Vector2 Size => PixelSize / PixelsPerUnit;

    /// <summary>The bottom left and top right corner of the trimmed sprite, relative to its original size.</summary>
    public (Vector2 From, Vector2 To) Visible
    {
        get
        {
            var size = PixelSize;
            var from = new Vector2(Offset.X, size.Y - Offset.Y - DrawnSize.Y);
            return (from / size, (from + DrawnSize) / size);
        }
    }

    /// <summary>The texture coordinates of the trimmed sprite.</summary>
    public SpriteCorners Corners
    {
        get
        {
            var size = new Vector2(Texture.Width, Texture.Height);
            var (left, right) = (Area.X / size.X, (Area.X + Area.Width) / size.X);
            var (top, bottom) = (1 - Area.Y / size.Y, 1 - (Area.Y + Area.Height) / size.Y);
            return Rotated
                ? new SpriteCorners(new(right, top), new(right, bottom), new(left, top), new(left, bottom))
                : new SpriteCorners(new(left, top), new(right, top), new(left, bottom), new(right, bottom));
        }
    }

    /// <summary>The size of the trimmed sprite without rotation.</summary>
    Vector2 DrawnSize => Rotated ? new(Area.Height, Area.Width) : new(Area.Width, Area.Height);

    Vector2 PixelSize => SourceSize ?? DrawnSize;
}

/// <summary>The texture coordinates of a sprite's corners.</summary>
public readonly record struct SpriteCorners(Vector2 TopLeft, Vector2 TopRight, Vector2 BottomLeft, Vector2 BottomRight)
{
    /// <summary>The whole texture.</summary>
    public static readonly SpriteCorners Whole = new(new(0, 1), new(1, 1), new(0, 0), new(1, 0));

    /// <param name="x">From 0 at the left to 1.</param>
    /// <param name="y">From 0 at the bottom to 1.</param>
    public Vector2 At(float x, float y) => BottomLeft + (BottomRight - BottomLeft) * x + (TopLeft - BottomLeft) * y;
}
