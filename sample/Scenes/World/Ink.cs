/*
 * Draws sprites in code with Skia, so that the scenes need no image files. A method for an image
 * passes its drawing to Draw, which runs it on a bitmap, uploads the pixels as a texture and wraps
 * that in a sprite. Most drawings consist of calls to Shape, in pixels from the top left corner,
 * where later shapes cover earlier ones. Each call makes a new texture, so scenes keep a sprite
 * and use it for many figures.
 */
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using SkiaSharp;

namespace Scenes;

/// <summary>Small images in the game's style.</summary>
static class Ink
{
    public static readonly Color Grass = Of("#8d9a63");
    public static readonly Color Earth = Of("#cdab7f");
    public static readonly Color Pen = Of("#3a2927");

    /// <summary>
    /// Text that can't be parsed gives white instead of an error.
    /// </summary>
    public static Color Of(string color) => Color.TryParse(color, out var parsed) ? parsed : Color.White;

    public static Sprite Tree(string crown = "#6f8253") => Draw(200, 280, canvas =>
    {
        // The trunk comes first, so that the crown covers its upper end.
        Shape(canvas, "#7c5a45", "M84 270 C92 220 90 190 86 150 L118 150 C114 190 114 220 126 270 Z");
        Shape(canvas, crown, "M100 12 C140 6 166 34 164 64 C196 84 190 140 158 152 "
            + "C140 180 66 182 46 154 C8 144 4 88 36 66 C34 32 62 8 100 12 Z");
        Shape(canvas, "#ffffff30", "M62 60 C70 38 92 28 106 30 C90 40 76 52 70 70 Z", outline: 0);
    });

    public static Sprite Stone() => Draw(140, 100, canvas =>
    {
        Shape(canvas, "#88a0a8", "M14 84 C10 50 40 16 74 14 C108 14 130 52 126 86 C90 94 48 94 14 84 Z");
        Shape(canvas, "#5f7480", "M88 88 C104 74 108 52 100 26 C120 40 128 62 126 86 Z", outline: 0);
    });

    public static Sprite Leaf() => Draw(40, 40, canvas =>
        Shape(canvas, "#d59c45", "M4 36 C2 14 16 2 36 4 C38 24 26 38 4 36 Z", outline: 3));

    /// <summary>A soft white spot that can be tinted.</summary>
    public static Sprite Glow() => Draw(64, 64, canvas =>
    {
        using var paint = new SKPaint();
        // The radius of 31 around the centre at 32 leaves a transparent pixel at the edge.
        paint.Shader = SKShader.CreateRadialGradient(
            new SKPoint(32, 32), 31, [SKColors.White, SKColors.White.WithAlpha(0)], SKShaderTileMode.Clamp);
        canvas.DrawCircle(32, 32, 31, paint);
    });

    public static Sprite Ring() => Draw(128, 128, canvas =>
    {
        using var paint = new SKPaint
        {
            IsAntialias = true, Color = SKColors.White, Style = SKPaintStyle.Stroke, StrokeWidth = 8,
        };
        // Half of the line lies on either side of the radius: it covers 52 to 60 of the 64 pixels.
        canvas.DrawCircle(64, 64, 56, paint);
    });

    public static Sprite Paving() => Draw(100, 100, canvas =>
    {
        // Fills the gaps between the stones, so that the tile is opaque up to its edges.
        canvas.Clear(SKColor.Parse("#a5815f"));
        Shape(canvas, "#cdb48c", "M8 10 L44 6 L48 42 L10 46 Z", outline: 3);
        Shape(canvas, "#c5b391", "M56 8 L92 10 L90 50 L58 44 Z", outline: 3);
        Shape(canvas, "#cdb48c", "M10 56 L50 52 L46 92 L8 90 Z", outline: 3);
        Shape(canvas, "#dcc7a0", "M58 54 L92 60 L92 92 L56 92 Z", outline: 3);
    });

    public static Sprite Draw(int width, int height, Action<SKCanvas> draw)
    {
        // Skia draws on premultiplied pixels. ReadPixels below converts them to straight opacity
        // for the texture.
        var info = new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul);
        using var surface = SKSurface.Create(info);
        draw(surface.Canvas);
        byte[] pixels = new byte[info.BytesSize];
        unsafe
        {
            // Pinned, so that the garbage collector can't move the array while Skia writes to it.
            fixed (byte* start = pixels)
                surface.ReadPixels(info.WithAlphaType(SKAlphaType.Unpremul), (nint)start, info.RowBytes, 0, 0);
        }
        var texture = new Picture(width, height, pixels).ToTexture(Screen.Gpu);
        return new Sprite(texture, texture.Area) { Pivot = new(0.5f, 0) };
    }

    public static void Shape(SKCanvas canvas, string color, string path, float outline = 7)
    {
        using var shape = SKPath.ParseSvgPathData(path);
        // The opacity moves to the front: "#ffffff30" becomes "#30ffffff".
        using var paint = new SKPaint { IsAntialias = true, Color = SKColor.Parse(Argb(color)) };
        canvas.DrawPath(shape, paint);
        // Needed because Skia draws a stroke of width 0 as a hairline, not as nothing.
        if (outline == 0)
            return;
        (paint.Color, paint.Style, paint.StrokeWidth) = (SKColor.Parse("#3a2927"), SKPaintStyle.Stroke, outline);
        paint.StrokeJoin = SKStrokeJoin.Round;
        canvas.DrawPath(shape, paint);
    }

    /// <summary>Skia expects the opacity first.</summary>
    static string Argb(string color) => color.Length == 9 ? "#" + color[7..] + color[1..7] : color;
}
