using Engine.Graphics;

namespace Packer.Ground;

/// <summary>
/// Draws the image with the edges of a road, by which the road's surface is multiplied. The road runs from top to bottom. The image
/// is repeated along the road, with every second copy mirrored, so that its top and bottom needn't match.
/// </summary>
static class RoadStrip
{
    const int Width = 256;
    const int Length = 512;

    /// <summary>The number of rows that are drawn beyond each end, and then cut off. Otherwise, shapes would stop there.</summary>
    const int Margin = 32;

    const int Side = Length + 2 * Margin;

    public static Picture Draw(EdgeStyle edge)
    {
        bool[] inside = new bool[Side * Side];
        for (int y = 0; y < Side; y++)
        {
            for (int x = 0; x < Width; x++)
            {
                float across = (x + 0.5f) / Width;
                float along = (y - Margin + Width + 0.5f) / Width % 1;
                float cover = Noise.Step(0, 0.34f, MathF.Min(across, 1 - across));
                inside[y * Side + x] = cover + (edge.Relief(across, along) - 0.5f) * edge.Carve > 0.5f;
            }
        }
        SmallAreas.Sweep(inside, Side, minArea: 160);
        float[] depth = Distance.ToBorder(inside, Side);

        byte[] pixels = new byte[Width * Length * 4];
        for (int i = 0; i < Width * Length; i++)
        {
            int x = i % Width;
            int y = i / Width;
            var (light, alpha) = edge.Tone(depth[(y + Margin) * Side + x] / Width, x / (float)Width, y / (float)Width);
            Ink.Border(light, alpha).CopyTo(pixels, i * 4);
        }
        return new Picture(Width, Length, pixels);
    }
}
