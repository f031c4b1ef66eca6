using Engine.Assets;
using Engine.Graphics;
using Game;

namespace Packer.Ground;

/// <summary>
/// One picture with all pieces by which a ground fills a tile or reaches into its neighbours. A piece is multiplied with the
/// ground's surface: white shows it, dark is the inked border and, outside of the shape, the soft shade that it throws.
/// </summary>
sealed class EdgeSheet
{
    public const int Columns = 8;

    /// <summary>Drawn larger, then shrunk, for clean lines.</summary>
    const int Fine = 2;

    /// <summary>Around what is kept, so that borders just outside still throw their shade into it: a part of the tile.</summary>
    const float Margin = 0.1f;

    const string Surrounded = "111101111";
    const float LeftOpen = 1.6f;

    readonly EdgeStyle style;
    readonly int tile;
    readonly int gap;
    readonly float[] relief;
    readonly byte[] pixels;

    /// <param name="size">Of a piece, in pixels.</param>
    public EdgeSheet(EdgeStyle style, int size)
    {
        this.style = style;
        Size = size;

        // The drawing goes on around each piece, or its neighbours in the picture would shine through at the tile's rim.
        Gap = size / 12;
        Width = Columns * (Size + 2 * Gap);
        Height = (GroundPieces.All.Length + Columns - 1) / Columns * (Size + 2 * Gap);
        (tile, gap) = (size * Fine, Gap * Fine);
        relief = new float[tile * tile];
        for (int i = 0; i < relief.Length; i++)
            relief[i] = style.Relief((i % tile + 0.5f) / tile, (i / tile + 0.5f) / tile);
        pixels = new byte[Width * Height * 4];
        Parallel.For(0, GroundPieces.All.Length, Draw);
    }

    public int Size { get; }

    public int Gap { get; }

    public int Width { get; }

    public int Height { get; }

    /// <summary>Pictures that repeat are kept in smaller copies too, so that distant borders don't flicker.</summary>
    public byte[] ToAsset() => PictureReader.Pack(new Picture(Width, Height, pixels).ToPng(), TextureWrap.Repeat, grey: true);

    /// <summary>Where a piece lies, without what goes on around it.</summary>
    public Box Area(int piece) => new(
        piece % Columns * (Size + 2 * Gap) + Gap, piece / Columns * (Size + 2 * Gap) + Gap, Size, Size);

    void Draw(int piece)
    {
        int margin = gap + (int)(tile * Margin);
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
        SmallAreas.Sweep(inside, side, tile * tile / 250);
        float[] depth = Distance.ToBorder(inside, side);

        var area = Area(piece);
        for (int y = -Gap; y < Size + Gap; y++)
        {
            for (int x = -Gap; x < Size + Gap; x++)
            {
                int at = ((area.Y + y) * Width + area.X + x) * 4;
                Shrink(depth, side, x * Fine + margin, y * Fine + margin, margin).CopyTo(pixels.AsSpan(at, 4));
            }
        }
    }

    float ReliefAt(int x, int y) => relief[(y + tile) % tile * tile + (x + tile) % tile];

    /// <summary>One pixel of the picture from the finer ones that it stands for.</summary>
    byte[] Shrink(float[] depth, int side, int left, int top, int margin)
    {
        float light = 0;
        float alpha = 0;
        for (int i = 0; i < Fine * Fine; i++)
        {
            int x = left + i % Fine;
            int y = top + i / Fine;
            var tone = style.Tone(depth[y * side + x] / tile, (float)(x - margin) / tile, (float)(y - margin) / tile);
            light += tone.Light * tone.Alpha;
            alpha += tone.Alpha;
        }
        return Ink.Border(alpha > 0 ? light / alpha : 0, alpha / (Fine * Fine));
    }

    /// <summary>The soft shape of the covered ninths: 1 inside, 0 outside. Neighbouring pieces agree where they meet.</summary>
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

        // A single tile must not drown among others that lie higher.
        return key == Surrounded ? sum - LeftOpen * across[1] * down[1] : sum;

        void Weigh(float place, Span<float> weights)
        {
            float first = Noise.Step(-round, round, place - style.Reach);
            float second = Noise.Step(-round, round, place - 1 + style.Reach);
            (weights[0], weights[1], weights[2]) = (1 - first, first - second, second);
        }
    }
}
