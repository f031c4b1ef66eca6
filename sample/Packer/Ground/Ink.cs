using SkiaSharp;

namespace Packer.Ground;

/// <summary>Calculates the pixels of borders, and mixes colours.</summary>
static class Ink
{
    /// <summary>Returns a grey pixel of a border. The shader adds the colours of the ground and the ink.</summary>
    /// <param name="light">0 for ink, 1 for no ink, or a value in between.</param>
    public static byte[] Border(float light, float alpha)
    {
        byte grey = (byte)(255 * light);
        return [grey, grey, grey, (byte)(255 * alpha)];
    }

    public static SKColor Mix(SKColor a, SKColor b, float t) => new(
        (byte)Noise.Mix(a.Red, b.Red, t), (byte)Noise.Mix(a.Green, b.Green, t), (byte)Noise.Mix(a.Blue, b.Blue, t));
}
