using Engine.Assets;
using Engine.Graphics;
using Game;

namespace Packer.Ground;

/// <summary>
/// An image with all pieces that a ground needs to fill a tile or to extend into its neighbours. The ground's surface is
/// multiplied by them: white shows the surface, dark pixels are the border and the soft shadow outside of it.
/// </summary>
sealed class EdgeSheet
{
    public const int Columns = 8;

    /// <summary>Pieces are drawn at this scale and scaled down, which makes smooth lines.</summary>
    const int Oversampling = 2;

    /// <summary>
    /// Pieces are drawn with this margin, as a fraction of a tile, because borders outside of a piece cast shadows into it.
    /// </summary>
    const float Margin = 0.1f;

    /// <summary>The piece for a single tile of another ground in the middle of this one.</summary>
    const string Surrounded = "111101111";
    const float HoleWeight = 1.6f;

    readonly EdgeStyle style;

    /// <summary>The size of a tile in pixels before pieces are scaled down.</summary>
    readonly int tile;
    readonly float[] relief;
    readonly byte[] pixels;

    /// <param name="size">The size of a piece in pixels.</param>
    public EdgeSheet(EdgeStyle style, int size)
    {
        this.style = style;
        Size = size;

        // Each piece continues beyond its edges. Otherwise, its neighbours in the image would be visible at the edges of tiles.
        Gap = size / 12;
        Width = Columns * (Size + 2 * Gap);
        Height = (GroundPieces.All.Length + Columns - 1) / Columns * (Size + 2 * Gap);
        tile = size * Oversampling;
        relief = new float[tile * tile];
        for (int i = 0; i < relief.Length; i++)
            relief[i] = style.Relief((i % tile + 0.5f) / tile, (i / tile + 0.5f) / tile);
        pixels = new byte[Width * Height * 4];
        Parallel.For(0, GroundPieces.All.Length, Draw);
    }

    public int Size { get; }

    /// <summary>How many pixels each piece continues beyond its edges.</summary>
    public int Gap { get; }

    public int Width { get; }

    public int Height { get; }

    /// <summary>Repeating images also get scaled-down copies. Without them, distant borders would flicker.</summary>
    public byte[] ToAsset() => PictureReader.Pack(new Picture(Width, Height, pixels), TextureWrap.Repeat, grey: true);

    /// <summary>Returns the area of a piece without the <see cref="Gap"/> around it.</summary>
    public Box Area(int piece) => new(
        piece % Columns * (Size + 2 * Gap) + Gap, piece / Columns * (Size + 2 * Gap) + Gap, Size, Size);

    void Draw(int piece)
    {
        int margin = Gap * Oversampling + (int)(tile * Margin);
        int side = tile + 2 * margin;
        bool[] inside = new bool[side * side];
        for (int y = 0; y < side; y++)
        {
            for (int x = 0; x < side; x++)
            {
                float cover = Cover(GroundPieces.All[piece], (x - margin + 0.5f) / tile, (y - margin + 0.5f) / tile, style);
                inside[y * side + x] = cover + (ReliefAt(x - margin, y - margin) - 0.5f) * style.Carve > 0.5f;
            }
        }
        SmallAreas.Sweep(inside, side, minArea: tile * tile / 250);
        float[] depth = Distance.ToBorder(inside, side);

        var area = Area(piece);
        for (int y = -Gap; y < Size + Gap; y++)
        {
            for (int x = -Gap; x < Size + Gap; x++)
            {
                int at = ((area.Y + y) * Width + area.X + x) * 4;
                Shrink(depth, side, x * Oversampling + margin, y * Oversampling + margin, margin).CopyTo(pixels.AsSpan(at, 4));
            }
        }
    }

    float ReliefAt(int x, int y) => relief[(y + tile) % tile * tile + (x + tile) % tile];

    /// <summary>Scales a piece down.</summary>
    byte[] Shrink(float[] depth, int side, int left, int top, int margin)
    {
        float light = 0;
        float alpha = 0;
        for (int i = 0; i < Oversampling * Oversampling; i++)
        {
            int x = left + i % Oversampling;
            int y = top + i / Oversampling;
            var tone = style.Tone(depth[y * side + x] / tile, (float)(x - margin) / tile, (float)(y - margin) / tile);
            light += tone.Light * tone.Alpha;
            alpha += tone.Alpha;
        }
        return Ink.Border(alpha > 0 ? light / alpha : 0, alpha / (Oversampling * Oversampling));
    }

    /// <summary>Returns how much of a point the ground covers, from 0 to 1. Neighbouring pieces match at their edges.</summary>
    /// <param name="key">The ninths of the tile that the piece covers, as in <see cref="GroundPieces"/>.</param>
    static float Cover(string key, float x, float y, EdgeStyle style)
    {
        float round = style.Round;
        Span<float> across = stackalloc float[3];
        Span<float> down = stackalloc float[3];
        Weigh(x, across);
        Weigh(y, down);
        float sum = 0;
        for (int i = 0; i < 9; i++)
        {
            if (key[i] == '1')
                sum += across[i % 3] * down[i / 3];
        }

        // A hole for a single tile of another ground is larger than the tile. Otherwise, this ground would cover most of it.
        return key == Surrounded ? sum - HoleWeight * across[1] * down[1] : sum;

        void Weigh(float position, Span<float> weights)
        {
            float first = Noise.Step(-round, round, position - style.Reach);
            float second = Noise.Step(-round, round, position - 1 + style.Reach);
            (weights[0], weights[1], weights[2]) = (1 - first, first - second, second);
        }
    }
}
