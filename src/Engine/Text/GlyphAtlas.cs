using Engine.Display;
using Engine.Graphics;
using SkiaSharp;

namespace Engine.Text;

/// <summary>
/// One texture with all letters in use, drawn once at the size in which they are seen. It grows while letters keep their
/// places; when it can grow no further it begins anew, and texts must be filled again (see <see cref="TextLayout.Version"/>).
/// </summary>
sealed class GlyphAtlas
{
    const int FirstSize = 1024;
    const int LargestSize = 4096;

    /// <summary>Larger letters are drawn at this size and stretched.</summary>
    const float LargestLetter = 256;

    const float WidestOutline = 64;

    /// <summary>Letters up to this size begin at parts of a pixel; beyond it nobody sees the difference.</summary>
    const float FinelyPlaced = 32;

    /// <summary>How many places a pixel has for a letter's begin.</summary>
    const int ShiftSteps = 4;

    /// <summary>How many letter sizes lie within one pixel.</summary>
    const int SizeSteps = 8;

    static int versions;

    readonly IGpu gpu;
    readonly Dictionary<GlyphKey, GlyphCell> cells = [];
    readonly List<Shelf> shelves = [];
    readonly SKPaint paint = new() { IsAntialias = true, StrokeJoin = SKStrokeJoin.Round };
    byte[] pixels = new byte[FirstSize * FirstSize];
    byte[] cellPixels = new byte[64 * 64];
    int size = FirstSize;
    int bottom;
    Texture texture;

    /// <summary>The frame in which there was no more room.</summary>
    int? fullSince;

    GlyphAtlas(IGpu gpu)
    {
        this.gpu = gpu;
        texture = CreateTexture();
        AddWhite();
    }

    /// <summary>The one of the program's window. It begins anew between frames only, so that no text loses its letters.</summary>
    public static GlyphAtlas Current
    {
        get
        {
            if (field == null || field.gpu != Screen.Gpu)
            {
                field?.texture.Dispose();
                field = new GlyphAtlas(Screen.Gpu);
            }
            else if (field.fullSince is { } frame && frame != Clock.Frame)
            {
                field.Clear();
            }
            return field;
        }
    }

    /// <summary>Differs once letters lost their places, also between the atlases of two windows.</summary>
    public int Version { get; private set; } = ++versions;

    /// <summary>A white place, for lines.</summary>
    public GlyphCell White { get; private set; }

    void Clear()
    {
        cells.Clear();
        shelves.Clear();
        bottom = 0;
        fullSince = null;
        Version = ++versions;

        // What stood between the new letters would show at their edges.
        Array.Clear(pixels);
        ReplaceTexture();
        AddWhite();
    }

    /// <param name="letterSize">In real pixels, as is the outline's width.</param>
    /// <param name="x">Where the letter begins; comes back as the whole pixel from which its picture counts.</param>
    public GlyphCell Get(FontFace face, ushort glyph, float letterSize, float outline, ref float x)
    {
        float stretch = Math.Max(1, letterSize / LargestLetter);
        int steps = letterSize <= FinelyPlaced ? ShiftSteps : 1;
        float begin = MathF.Floor(x * steps + 0.5f) / steps;
        x = MathF.Floor(begin);
        var key = new GlyphKey(
            face.Number,
            glyph,
            (ushort)(letterSize / stretch * SizeSteps + 0.5f),
            (ushort)(Math.Min(WidestOutline, outline / stretch) * SizeSteps + 0.5f),
            (byte)((begin - x) * ShiftSteps));
        if (!cells.TryGetValue(key, out var cell) && TryDraw(face, key, out cell))
            cells[key] = cell;
        return stretch > 1 ? cell.Stretched(stretch) : cell;
    }

    /// <returns>False when there was no room.</returns>
    bool TryDraw(FontFace face, GlyphKey key, out GlyphCell cell)
    {
        cell = default;
        float outline = (float)key.Outline / SizeSteps;
        float shift = (float)key.Shift / ShiftSteps;
        using var font = face.Open((float)key.Size / SizeSteps);
        using var path = font.GetGlyphPath(key.Glyph);
        if (path == null || path.IsEmpty)
            return true;
        var bounds = path.Bounds;
        int left = (int)MathF.Floor(bounds.Left + shift - outline);
        int top = (int)MathF.Floor(bounds.Top - outline);
        int width = (int)MathF.Ceiling(bounds.Right + shift + outline) - left;
        int height = (int)MathF.Ceiling(bounds.Bottom + outline) - top;

        // A letter of no size has no picture, and one that could never have room would begin the atlas anew again and again.
        if (width is <= 0 or > LargestSize - 2 || height is <= 0 or > LargestSize - 2)
            return true;
        if (!TryPlace(width, height, out int x, out int y))
            return false;
        if (cellPixels.Length < width * height)
            cellPixels = new byte[width * height];
        Draw(path, left - shift, top, width, height, outline);
        Write(x, y, width, height);
        cell = new GlyphCell(x, y, width, height, left, top, width, height);
        return true;
    }

    unsafe void Draw(SKPath path, float left, float top, int width, int height, float outline)
    {
        paint.Style = outline > 0 ? SKPaintStyle.StrokeAndFill : SKPaintStyle.Fill;
        paint.StrokeWidth = outline * 2;
        fixed (byte* first = cellPixels)
        {
            var info = new SKImageInfo(width, height, SKColorType.Alpha8, SKAlphaType.Premul);
            using var surface = SKSurface.Create(info, (IntPtr)first, width);
            surface.Canvas.Clear();
            surface.Canvas.Translate(-left, -top);
            surface.Canvas.DrawPath(path, paint);
        }
    }

    void Write(int x, int y, int width, int height)
    {
        for (int row = 0; row < height; row++)
            cellPixels.AsSpan(row * width, width).CopyTo(pixels.AsSpan((y + row) * size + x));
        gpu.Write(texture, new Box(x, y, width, height), cellPixels.AsSpan(0, width * height));
    }

    void AddWhite()
    {
        const int side = 4;
        TryPlace(side, side, out int x, out int y);
        cellPixels.AsSpan(0, side * side).Fill(255);
        Write(x, y, side, side);
        // Its inner part alone, so that smoothing finds no edge.
        White = new GlyphCell(x + 1, y + 1, side - 2, side - 2, 0, 0, 1, 1);
    }

    /// <summary>Letters stand on shelves of about their own height, one pixel apart.</summary>
    bool TryPlace(int width, int height, out int x, out int y)
    {
        while (true)
        {
            for (int i = 0; i < shelves.Count; i++)
            {
                var shelf = shelves[i];
                if (height > shelf.Height || shelf.Height > height + height / 4 + 2 || shelf.Used + width + 2 > size)
                    continue;
                (x, y) = (shelf.Used + 1, shelf.Top);
                shelves[i] = shelf with { Used = shelf.Used + width + 1 };
                return true;
            }
            if (bottom + height + 2 <= size && width + 2 <= size)
            {
                shelves.Add(new Shelf(bottom + 1, height, 0));
                bottom += height + 1;
            }
            else if (!TryGrow())
            {
                (x, y) = (0, 0);
                fullSince = Clock.Frame;
                return false;
            }
        }
    }

    bool TryGrow()
    {
        if (size == LargestSize)
            return false;
        var old = pixels;
        int oldSize = size;
        size *= 2;
        pixels = new byte[size * size];
        for (int row = 0; row < oldSize; row++)
            old.AsSpan(row * oldSize, oldSize).CopyTo(pixels.AsSpan(row * size));
        ReplaceTexture();
        return true;
    }

    void ReplaceTexture()
    {
        texture.Dispose();
        texture = CreateTexture();
    }

    Texture CreateTexture()
    {
        var created = gpu.CreateTexture(size, size, TextureKind.Mask, TextureWrap.Clamp, true, pixels);
        gpu.Globals.Set("_GlyphAtlas", created);
        return created;
    }

    readonly record struct Shelf(int Top, int Height, int Used);

    /// <summary>Sizes count in <see cref="SizeSteps"/>, the shift to the right in <see cref="ShiftSteps"/>.</summary>
    readonly record struct GlyphKey(int Face, ushort Glyph, ushort Size, ushort Outline, byte Shift);
}

/// <summary>
/// Where a letter's picture lies in the atlas, in texture pixels from the top left, and where it stands seen from the
/// letter's start on the baseline, in real pixels.
/// </summary>
readonly record struct GlyphCell(
    int X, int Y, int Width, int Height, float Left, float Top, float ShownWidth, float ShownHeight)
{
    public GlyphCell Stretched(float by) => this with
    {
        Left = Left * by,
        Top = Top * by,
        ShownWidth = ShownWidth * by,
        ShownHeight = ShownHeight * by,
    };
}
