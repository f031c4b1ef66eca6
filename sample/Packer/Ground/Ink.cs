using SkiaSharp;

namespace Packer.Ground;

/// <summary>How borders are drawn, and how colours run into each other.</summary>
static class Ink
{
    /// <summary>A pixel of a border, without colours: these come from the ground, and from the pen in its shader.</summary>
    /// <param name="light">From 0, all ink, to 1, none.</param>
    public static byte[] Border(float light, float alpha)
    {
        byte grey = (byte)(255 * light);
        return [grey, grey, grey, (byte)(255 * alpha)];
    }

    public static SKColor Mix(SKColor a, SKColor b, float t) => new(
        (byte)Noise.Mix(a.Red, b.Red, t), (byte)Noise.Mix(a.Green, b.Green, t), (byte)Noise.Mix(a.Blue, b.Blue, t));
}
