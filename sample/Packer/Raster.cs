/*
 * Turns Skia drawings and images into pictures with four bytes per pixel: red, green, blue and
 * alpha. Draw and Halve paint on a premultiplied surface from CreateSurface, then pass it to Read.
 * Read copies the pixels out with unpremultiplied alpha, which is also how Halve interprets the
 * pixels it gets.
 */
using Engine.Graphics;
using SkiaSharp;

namespace Packer;

/// <summary>Draws vector images as pixels.</summary>
static class Raster
{
    public static Picture Draw(SKPicture drawing, float pixelsPerUnit = 1)
    {
        // The size is rounded up so that a partly covered pixel at the edge isn't cut off: 10.2
        // units at 2 pixels per unit need 21 pixels.
        var box = drawing.CullRect;
        using var surface = CreateSurface(
            (int)MathF.Ceiling(box.Width * pixelsPerUnit), (int)MathF.Ceiling(box.Height * pixelsPerUnit));
        surface.Canvas.Scale(pixelsPerUnit);
        // Skia applies the last transformation to the drawing first, so this offset is in units of
        // the drawing, not in pixels.
        surface.Canvas.Translate(-box.Left, -box.Top);
        surface.Canvas.DrawPicture(drawing);
        return Read(surface);
    }

    /// <summary>Returns a copy with half the width and height.</summary>
    public static Picture Halve(Picture picture)
    {
        var info = new SKImageInfo(picture.Width, picture.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        using var image = SKImage.FromPixelCopy(info, picture.Pixels);
        // Division drops an odd pixel, so a width of 5 becomes 2. Both sides must be at least 2,
        // since Skia creates no surface without pixels.
        using var surface = CreateSurface(picture.Width / 2, picture.Height / 2);
        var area = SKRect.Create(picture.Width / 2, picture.Height / 2);
        surface.Canvas.DrawImage(image, area, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        return Read(surface);
    }

    public static SKSurface CreateSurface(int width, int height) =>
        SKSurface.Create(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));

    public static Picture Read(SKSurface surface)
    {
        using var image = surface.Snapshot();
        return Read(image);
    }

    public static unsafe Picture Read(SKImage image)
    {
        var info = new SKImageInfo(image.Width, image.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        byte[] pixels = new byte[info.BytesSize];
        fixed (byte* start = pixels)
            image.ReadPixels(info, (nint)start, info.RowBytes, 0, 0);
        return new Picture(info.Width, info.Height, pixels);
    }
}
