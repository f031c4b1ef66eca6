using SkiaSharp;

namespace Packer.Ground;

/// <summary>The pen with which borders are drawn, and how colours run into each other.</summary>
static class Ink
{
    /// <summary>A colour under the pen, which is warm: its red stays a little stronger than its blue.</summary>
    /// <param name="light">From 0, all ink, to 1, none.</param>
    public static byte[] Over(SKColor color, float light, float alpha) =>
    [
        (byte)(color.Red * Noise.Mix(0.30f, 1, light)),
        (byte)(color.Green * Noise.Mix(0.23f, 1, light)),
        (byte)(color.Blue * Noise.Mix(0.25f, 1, light)),
        (byte)(255 * alpha),
    ];

    public static SKColor Mix(SKColor a, SKColor b, float t) => new(
        (byte)Noise.Mix(a.Red, b.Red, t), (byte)Noise.Mix(a.Green, b.Green, t), (byte)Noise.Mix(a.Blue, b.Blue, t));
}
