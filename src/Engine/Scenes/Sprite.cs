using System.Numerics;
using Engine.Graphics;

namespace Engine.Scenes;

/// <summary>A picture that is a part of a texture, perhaps turned there and without its clear edges.</summary>
/// <param name="area">Where it lies in the texture, in pixels from the top left.</param>
[ForScripts]
public sealed class Sprite(Texture texture, Box area)
{
    public string Name { get; init; } = "";

    public Texture Texture { get; } = texture;

    public Box Area { get; } = area;

    /// <summary>It lies in the texture turned a quarter clockwise.</summary>
    public bool Rotated { get; init; }

    /// <summary>The size in pixels that it had before its clear edges were cut off; by default that of its area.</summary>
    public Vector2? SourceSize { get; init; }

    /// <summary>How much was cut off at the left and at the top.</summary>
    public Vector2 Offset { get; init; }

    /// <summary>The point that stands on the object's place, from 0,0 at the bottom left to 1,1.</summary>
    public Vector2 Pivot { get; init; } = new(0.5f);

    public float PixelsPerUnit { get; init; } = 100;

    /// <summary>In world units, with the edges that were cut off.</summary>
    public Vector2 Size => PixelSize / PixelsPerUnit;

    /// <summary>Bottom left and top right of what is left of it, from 0,0 to 1,1 of the whole picture.</summary>
    public (Vector2 From, Vector2 To) Visible
    {
        get
        {
            var size = PixelSize;
            var from = new Vector2(Offset.X, size.Y - Offset.Y - DrawnSize.Y);
            return (from / size, (from + DrawnSize) / size);
        }
    }

    /// <summary>The texture's points for the corners of what is visible.</summary>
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

    /// <summary>Upright, whichever way it lies in the texture.</summary>
    Vector2 DrawnSize => Rotated ? new(Area.Height, Area.Width) : new(Area.Width, Area.Height);

    Vector2 PixelSize => SourceSize ?? DrawnSize;
}

/// <summary>Points of a texture, 0,0 at its bottom left, that belong to the corners of a sprite.</summary>
public readonly record struct SpriteCorners(Vector2 TopLeft, Vector2 TopRight, Vector2 BottomLeft, Vector2 BottomRight)
{
    /// <summary>All of a texture.</summary>
    public static readonly SpriteCorners Whole = new(new(0, 1), new(1, 1), new(0, 0), new(1, 0));

    /// <param name="x">From 0 at the sprite's left to 1.</param>
    /// <param name="y">From 0 at its bottom to 1.</param>
    public Vector2 At(float x, float y) => BottomLeft + (BottomRight - BottomLeft) * x + (TopLeft - BottomLeft) * y;
}
