using Engine.Graphics;
using SkiaSharp;

namespace Packer.Ground;

/// <summary>A square image that repeats without seams: whatever is drawn over one edge continues at the opposite one.</summary>
sealed class Sheet : IDisposable
{
    /// <summary>The width and height in pixels. The image covers 3 x 3 tiles.</summary>
    public const int Size = 512;

    readonly SKBitmap bitmap = new(new SKImageInfo(Size, Size, SKColorType.Rgba8888, SKAlphaType.Premul));
    readonly SKCanvas canvas;
    readonly Random random;

    public Sheet(int seed)
    {
        canvas = new SKCanvas(bitmap);
        random = new Random(seed);
    }

    public SKColor[] Pixels => bitmap.Pixels;

    public float Between(float from, float to) => from + (to - from) * random.NextSingle();

    public bool Chance(float share) => random.NextSingle() < share;

    /// <summary>Sets the colour of every pixel. x and y are from 0 to 1.</summary>
    public Sheet Wash(Func<float, float, SKColor> color)
    {
        var pixels = new SKColor[Size * Size];
        for (int i = 0; i < pixels.Length; i++)
            pixels[i] = color((i % Size + 0.5f) / Size, (i / Size + 0.5f) / Size);
        bitmap.Pixels = pixels;
        return this;
    }

    /// <summary>
    /// Draws something at random but evenly spread positions, so that no clusters are visible when the image repeats.
    /// </summary>
    /// <param name="across">The number of positions in each row and column.</param>
    /// <param name="skip">The fraction of positions that stay empty.</param>
    public void Scatter(int across, Action<SKCanvas> draw, float skip = 0)
    {
        float step = Size / (float)across;
        for (int i = 0; i < across * across; i++)
        {
            float x = (i % across + Between(0.05f, 0.95f)) * step;
            float y = (i / across + Between(0.05f, 0.95f)) * step;
            if (Chance(skip))
                continue;
            using var recorder = new SKPictureRecorder();
            draw(recorder.BeginRecording(new SKRect(-Size, -Size, Size, Size)));
            using var picture = recorder.EndRecording();
            for (int copy = 0; copy < 9; copy++)
                canvas.DrawPicture(picture, x + (copy % 3 - 1) * Size, y + (copy / 3 - 1) * Size);
        }
    }

    /// <summary>Draws flat patches with a wavy edge, each in a slightly different colour than the ground.</summary>
    public void Blots(int across, float radius, params SKColor[] colors) => Scatter(across, canvas =>
    {
        using var paint = new SKPaint { IsAntialias = true, Color = colors[random.Next(colors.Length)] };
        canvas.RotateDegrees(Between(0, 360));
        canvas.Scale(Between(0.7f, 1.35f), Between(0.4f, 0.75f));
        using var path = Blot(radius);
        canvas.DrawPath(path, paint);
    });

    /// <summary>Draws a short pen stroke that is thickest in the middle.</summary>
    public static void Stroke(SKCanvas canvas, SKPoint from, SKPoint bend, SKPoint to, float width, SKColor color)
    {
        using var paint = new SKPaint { IsAntialias = true, Color = color };
        var along = to - from;
        float length = MathF.Max(along.Length, 0.01f);
        var side = new SKPoint(-along.Y / length * width / 2, along.X / length * width / 2);
        using var mark = new SKPathBuilder();
        mark.MoveTo(from);
        mark.QuadTo(bend + side, to);
        mark.QuadTo(bend - side, from);
        using var path = mark.Detach();
        canvas.DrawPath(path, paint);
    }

    /// <param name="shrink">The factor by which the image is scaled down.</param>
    public Picture ToPicture(int shrink)
    {
        canvas.Flush();
        using var small = bitmap.Resize(
            bitmap.Info.WithSize(Size / shrink, Size / shrink), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        using var image = SKImage.FromBitmap(small);
        return Raster.Read(image);
    }

    public void Dispose()
    {
        canvas.Dispose();
        bitmap.Dispose();
    }

    SKPath Blot(float radius)
    {
        const int lobes = 9;
        using var mark = new SKPathBuilder();
        mark.MoveTo(At(0, 0.9f));
        for (int i = 0; i < lobes; i++)
            mark.QuadTo(At(i + 0.5f, Between(1.1f, 1.4f)), At(i + 1, i == lobes - 1 ? 0.9f : Between(0.82f, 0.96f)));
        return mark.Detach();

        SKPoint At(float lobe, float distance)
        {
            float angle = lobe * MathF.Tau / lobes;
            return new SKPoint(radius * distance * MathF.Cos(angle), radius * distance * MathF.Sin(angle));
        }
    }
}
