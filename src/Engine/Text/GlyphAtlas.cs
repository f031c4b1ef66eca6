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
    readonly SKPaint paint = new() { IsAntialias = true, StrokeJoin = SKStrokeJoin.Round, Color = SKColors.White };
    byte[] pixels = new byte[FirstSize * FirstSize];

    /// <summary>Four times as much memory is taken only once there are emoji.</summary>
    TextureKind kind = TextureKind.Mask;

    bool wantsColors;
    byte[] cellPixels = new byte[64 * 64];
    int size = FirstSize;
    int bottom;
    Texture texture;

    /// <summary>The frame in which there was no more room, or none for colours.</summary>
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

    int BytesPerPixel => kind == TextureKind.Mask ? 1 : 4;

    void Clear()
    {
        cells.Clear();
        shelves.Clear();
        bottom = 0;
        fullSince = null;
        kind = wantsColors ? TextureKind.Color : TextureKind.Mask;
        Version = ++versions;

        // What stood between the new letters would show at their edges.
        if (pixels.Length == size * size * BytesPerPixel)
            Array.Clear(pixels);
        else
            pixels = new byte[size * size * BytesPerPixel];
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
        using var path = face.Colored ? null : font.GetGlyphPath(key.Glyph);
        if (face.Colored && kind == TextureKind.Mask)
        {
            (wantsColors, fullSince) = (true, Clock.Frame);
            return false;
        }
        var bounds = face.Colored ? BoundsOf(font, key.Glyph) : path?.Bounds ?? default;
        if (bounds.IsEmpty)
            return true;
        int left = (int)MathF.Floor(bounds.Left + shift - outline);
        int top = (int)MathF.Floor(bounds.Top - outline);
        int width = (int)MathF.Ceiling(bounds.Right + shift + outline) - left;
        int height = (int)MathF.Ceiling(bounds.Bottom + outline) - top;

        // A letter of no size has no picture, and one that could never have room would begin the atlas anew again and again.
        if (width is <= 0 or > LargestSize - 2 || height is <= 0 or > LargestSize - 2)
            return true;
        if (!TryPlace(width, height, out int x, out int y))
            return false;
        Reserve(width * height);
        paint.Style = outline > 0 ? SKPaintStyle.StrokeAndFill : SKPaintStyle.Fill;
        paint.StrokeWidth = outline * 2;
        Draw(font, key.Glyph, path, left - shift, top, width, height);
        Write(x, y, width, height);
        cell = new GlyphCell(x, y, width, height, left, top, width, height);
        return true;
    }

    SKRect BoundsOf(SKFont font, ushort glyph)
    {
        Span<float> widths = stackalloc float[1];
        Span<SKRect> bounds = stackalloc SKRect[1];
        font.GetGlyphWidths([glyph], widths, bounds, paint);
        return bounds[0];
    }

    void Reserve(int area)
    {
        if (cellPixels.Length < area * BytesPerPixel)
            cellPixels = new byte[area * BytesPerPixel];
    }

    /// <param name="path">The letter's outline; a picture has none.</param>
    unsafe void Draw(SKFont font, ushort glyph, SKPath? path, float left, float top, int width, int height)
    {
        bool colored = kind == TextureKind.Color;
        fixed (byte* first = cellPixels)
        {
            var info = new SKImageInfo(width, height, colored ? SKColorType.Rgba8888 : SKColorType.Alpha8, SKAlphaType.Premul);
            using var surface = SKSurface.Create(info, (IntPtr)first, width * BytesPerPixel);
            surface.Canvas.Clear();
            surface.Canvas.Translate(-left, -top);
            if (path == null)
                DrawPicture(surface.Canvas, font, glyph);
            else
                surface.Canvas.DrawPath(path, paint);
        }
        if (colored)
            SeparateAlpha(cellPixels.AsSpan(0, width * height * BytesPerPixel));
    }

    void DrawPicture(SKCanvas canvas, SKFont font, ushort glyph)
    {
        using var builder = new SKTextBlobBuilder();
        builder.AddRun([glyph], font, default(SKPoint));
        using var picture = builder.Build();
        canvas.DrawText(picture, 0, 0, paint);
    }

    /// <summary>Drawn colours are darkened by their alpha, and would be once more on the screen.</summary>
    static void SeparateAlpha(Span<byte> drawn)
    {
        for (int i = 0; i < drawn.Length; i += 4)
        {
            int alpha = drawn[i + 3];
            for (int channel = i; alpha > 0 && channel < i + 3; channel++)
                drawn[channel] = (byte)(drawn[channel] * 255 / alpha);
        }
    }

    void Write(int x, int y, int width, int height)
    {
        int bytes = BytesPerPixel;
        for (int row = 0; row < height; row++)
            cellPixels.AsSpan(row * width * bytes, width * bytes).CopyTo(pixels.AsSpan(((y + row) * size + x) * bytes));
        gpu.Write(texture, new Box(x, y, width, height), cellPixels.AsSpan(0, width * height * bytes));
    }

    void AddWhite()
    {
        const int side = 4;
        TryPlace(side, side, out int x, out int y);
        Reserve(side * side);
        cellPixels.AsSpan(0, side * side * BytesPerPixel).Fill(255);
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
        int oldRow = size * BytesPerPixel;
        size *= 2;
        pixels = new byte[size * size * BytesPerPixel];
        for (int row = 0; row < size / 2; row++)
            old.AsSpan(row * oldRow, oldRow).CopyTo(pixels.AsSpan(row * oldRow * 2));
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
        var created = gpu.CreateTexture(size, size, kind, TextureWrap.Clamp, true, pixels);
        gpu.Globals.Set("_GlyphAtlas", created);
        gpu.Globals.Set("_GlyphAlphaOnly", kind == TextureKind.Mask ? 1 : 0);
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
