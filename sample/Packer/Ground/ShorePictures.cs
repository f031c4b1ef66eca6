/*
 * Paints the pictures of a coast pixel by pixel. Bank and Wave each hand Paint a function that
 * takes a point from 0 to 1 and returns its colour and opacity; Paint calls it for the centre of
 * each pixel and stores the results as RGBA bytes. Both pictures repeat horizontally without a
 * seam, because their noise and sine waves complete whole periods over the width.
 */
using Engine.Graphics;
using SkiaSharp;
using static Packer.Ground.Ink;

namespace Packer.Ground;

/// <summary>Images for coasts: the soil of the bank, and waves.</summary>
static class ShorePictures
{
    /// <summary>Returns a strip of soil with stones, and with roots of grass at the top.</summary>
    /// <param name="seed">Each value returns a different strip.</param>
    public static Picture Bank(int seed)
    {
        const int width = 256;
        const int height = 64;
        SKColor soil = SKColor.Parse("#94704f");
        SKColor deep = SKColor.Parse("#5e4538");
        SKColor stone = SKColor.Parse("#a39077");
        return Paint(width, height, (x, y) =>
        {
            float tone = Noise.Step(0.05f, 0.9f, y + 0.25f * (Noise.Clouds(x, y, 8, 2, seed) - 0.5f));
            // Twelve cells across 256 pixels and three down 64 are squares of about 21 pixels,
            // which keeps stones round. Only ids above 0.72 become stones, roughly 28 of 100
            // cells.
            var (near, _, id) = Noise.Pebbles(x * 12, y * 3, 12, seed * 7, 0.9f);
            float stony = id > 0.72f ? 1 - Noise.Step(0.22f, 0.30f, near) : 0;
            return (Mix(Mix(soil, deep, tone), stone, stony * 0.55f), 1);
        });
    }

    /// <summary>Returns a row of upright waves with foam.</summary>
    public static Picture Wave()
    {
        const int width = 1024;
        const int height = 512;
        SKColor water = SKColor.Parse("#5d9096");
        SKColor deep = SKColor.Parse("#4f8087");
        SKColor foam = SKColor.Parse("#dfe6d2");
        return Paint(width, height, (x, y) =>
        {
            float crest = 0.08f + 0.03f * MathF.Sin(x * MathF.Tau * 4) + 0.015f * MathF.Sin(x * MathF.Tau * 9 + 1);
            // Negative above the crest, where the picture is transparent. It is opaque from 0.005
            // downwards, about 2.5 pixels.
            float below = y - crest;
            float light = 1 - Noise.Step(0.006f, 0.015f, MathF.Abs(below - 0.01f));
            return (Mix(Mix(water, deep, Noise.Step(0.025f, 0.3f, below)), foam, light * 0.8f), Noise.Step(0, 0.005f, below));
        });
    }

    static Picture Paint(int width, int height, Func<float, float, (SKColor Color, float Alpha)> paint)
    {
        byte[] pixels = new byte[width * height * 4];
        for (int i = 0; i < width * height; i++)
        {
            var (color, alpha) = paint((i % width + 0.5f) / width, (i / width + 0.5f) / height);
            (pixels[i * 4], pixels[i * 4 + 1], pixels[i * 4 + 2]) = (color.Red, color.Green, color.Blue);
            pixels[i * 4 + 3] = (byte)(alpha * 255);
        }
        return new Picture(width, height, pixels);
    }
}
