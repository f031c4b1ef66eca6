using Engine.Display;
using Engine.Graphics;
using SkiaSharp;

namespace Engine.Text;

/// <summary>
/// A texture with all glyphs in use, drawn at the size at which they appear. When it is full, it grows. At its maximum size,
/// it is cleared instead, and texts must fill their meshes again (see <see cref="TextLayout.Version"/>).
/// </summary>
sealed class GlyphAtlas
{
    const int InitialSize = 1024;
    const int MaxSize = 4096;

    /// <summary>Larger glyphs are drawn at this size and scaled.</summary>
    const float MaxGlyphSize = 256;

    const float MaxOutlineWidth = 64;

    /// <summary>
    /// Up to this size, glyphs are positioned at fractions of a pixel. With larger ones, the difference isn't visible.
    /// </summary>
    const float MaxSubpixelSize = 32;

    /// <summary>The number of positions within a pixel at which glyphs can be drawn.</summary>
    const int ShiftSteps = 4;

    /// <summary>Font sizes are rounded to this fraction of a pixel: 8 means an eighth.</summary>
    const int SizeSteps = 8;

    static int versions;

    readonly IGpu gpu;
    readonly Dictionary<GlyphKey, GlyphCell> cells = [];
    readonly List<Row> rows = [];
    readonly SKPaint paint = new() { IsAntialias = true, StrokeJoin = SKStrokeJoin.Round, Color = SKColors.White };
    byte[] pixels = new byte[InitialSize * InitialSize];

    /// <summary>Emoji need colours and thus four times as much memory, so the atlas starts without them.</summary>
    TextureKind kind = TextureKind.Mask;

    bool needsColors;
    byte[] cellPixels = new byte[64 * 64];
    int size = InitialSize;
    int usedHeight;
    Texture texture;

    /// <summary>The frame in which the atlas became full, or in which colours were needed.</summary>
    int? fullFrame;

    GlyphAtlas(IGpu gpu)
    {
        this.gpu = gpu;
        texture = CreateTexture();
        AddWhite();
    }

    /// <summary>
    /// The atlas of the window. It is cleared only between frames, so that texts don't lose their glyphs while they are
    /// being drawn.
    /// </summary>
    public static GlyphAtlas Current
    {
        get
        {
            if (field == null || field.gpu != Screen.Gpu)
            {
                field?.texture.Dispose();
                field = new GlyphAtlas(Screen.Gpu);
            }
            else if (field.fullFrame is { } frame && frame != Clock.Frame)
            {
                field.Clear();
            }
            return field;
        }
    }

    /// <summary>Changes when glyphs have lost their positions. Unique across the atlases of several windows.</summary>
    public int Version { get; private set; } = ++versions;

    /// <summary>A white area for lines.</summary>
    public GlyphCell White { get; private set; }

    int BytesPerPixel => kind == TextureKind.Mask ? 1 : 4;

    void Clear()
    {
        cells.Clear();
        rows.Clear();
        usedHeight = 0;
        fullFrame = null;
        kind = needsColors ? TextureKind.Color : TextureKind.Mask;
        Version = ++versions;

        // Remains of old glyphs would be visible at the edges of new ones.
        if (pixels.Length == size * size * BytesPerPixel)
            Array.Clear(pixels);
        else
            pixels = new byte[size * size * BytesPerPixel];
        ReplaceTexture();
        AddWhite();
    }

    /// <param name="fontSize">The font size in real pixels. The outline's width is also in real pixels.</param>
    /// <param name="x">
    /// The horizontal position of the glyph. Rounded down to a whole pixel, because the cell contains the fraction.
    /// </param>
    public GlyphCell Get(FontFace face, ushort glyph, float fontSize, float outline, ref float x)
    {
        float scale = Math.Max(1, fontSize / MaxGlyphSize);
        int steps = fontSize <= MaxSubpixelSize ? ShiftSteps : 1;
        float start = MathF.Floor(x * steps + 0.5f) / steps;
        x = MathF.Floor(start);
        var key = new GlyphKey(
            face.Id,
            glyph,
            (ushort)(fontSize / scale * SizeSteps + 0.5f),
            (ushort)(Math.Min(MaxOutlineWidth, outline / scale) * SizeSteps + 0.5f),
            (byte)((start - x) * ShiftSteps));
        if (!cells.TryGetValue(key, out var cell) && TryDraw(face, key, out cell))
            cells[key] = cell;
        return scale > 1 ? cell.Scale(scale) : cell;
    }

    /// <returns>False if the atlas is full.</returns>
    bool TryDraw(FontFace face, GlyphKey key, out GlyphCell cell)
    {
        cell = default;
        float outline = (float)key.Outline / SizeSteps;
        float shift = (float)key.Shift / ShiftSteps;
        using var font = face.Open((float)key.Size / SizeSteps);
        using var path = face.Colored ? null : font.GetGlyphPath(key.Glyph);
        if (face.Colored && kind == TextureKind.Mask)
        {
            (needsColors, fullFrame) = (true, Clock.Frame);
            return false;
        }
        var bounds = face.Colored ? GetBounds(font, key.Glyph) : path?.Bounds ?? default;
        if (bounds.IsEmpty)
            return true;
        int left = (int)MathF.Floor(bounds.Left + shift - outline);
        int top = (int)MathF.Floor(bounds.Top - outline);
        int width = (int)MathF.Ceiling(bounds.Right + shift + outline) - left;
        int height = (int)MathF.Ceiling(bounds.Bottom + outline) - top;

        // Empty glyphs have no image. Glyphs that are larger than the atlas would cause it to be cleared repeatedly.
        if (width is <= 0 or > MaxSize - 2 || height is <= 0 or > MaxSize - 2)
            return true;
        if (!TryFindSpace(width, height, out int x, out int y))
            return false;
        Reserve(width * height);
        paint.Style = outline > 0 ? SKPaintStyle.StrokeAndFill : SKPaintStyle.Fill;
        paint.StrokeWidth = outline * 2;
        Draw(font, key.Glyph, path, left - shift, top, width, height);
        Write(x, y, width, height);
        cell = new GlyphCell(x, y, width, height, left, top, width, height);
        return true;
    }

    SKRect GetBounds(SKFont font, ushort glyph)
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

    /// <param name="path">The outline of the glyph, or null for a colour image.</param>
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
                DrawColorGlyph(surface.Canvas, font, glyph);
            else
                surface.Canvas.DrawPath(path, paint);
        }
        if (colored)
            SeparateAlpha(cellPixels.AsSpan(0, width * height * BytesPerPixel));
    }

    void DrawColorGlyph(SKCanvas canvas, SKFont font, ushort glyph)
    {
        using var builder = new SKTextBlobBuilder();
        builder.AddRun([glyph], font, default(SKPoint));
        using var picture = builder.Build();
        canvas.DrawText(picture, 0, 0, paint);
    }

    /// <summary>Undoes the premultiplied alpha, which would otherwise be applied twice.</summary>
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
        TryFindSpace(side, side, out int x, out int y);
        Reserve(side * side);
        cellPixels.AsSpan(0, side * side * BytesPerPixel).Fill(255);
        Write(x, y, side, side);
        // Exclude the border, which texture filtering mixes with neighbouring pixels.
        White = new GlyphCell(x + 1, y + 1, side - 2, side - 2, Left: 0, Top: 0, ShownWidth: 1, ShownHeight: 1);
    }

    /// <summary>
    /// Finds space for a glyph. Glyphs are arranged in rows of similar height, with a distance of one pixel.
    /// </summary>
    bool TryFindSpace(int width, int height, out int x, out int y)
    {
        while (true)
        {
            for (int i = 0; i < rows.Count; i++)
            {
                var glyphRow = rows[i];
                if (height > glyphRow.Height || glyphRow.Height > height + height / 4 + 2
                    || glyphRow.Used + width + 2 > size)
                    continue;
                (x, y) = (glyphRow.Used + 1, glyphRow.Top);
                rows[i] = glyphRow with { Used = glyphRow.Used + width + 1 };
                return true;
            }
            if (usedHeight + height + 2 <= size && width + 2 <= size)
            {
                rows.Add(new Row(usedHeight + 1, height, 0));
                usedHeight += height + 1;
            }
            else if (!TryGrow())
            {
                (x, y) = (0, 0);
                fullFrame = Clock.Frame;
                return false;
            }
        }
    }

    bool TryGrow()
    {
        if (size == MaxSize)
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
        var created = gpu.CreateTexture(size, size, kind, TextureWrap.Clamp, smooth: true, pixels);
        gpu.Globals.Set("_GlyphAtlas", created);
        gpu.Globals.Set("_GlyphAlphaOnly", kind == TextureKind.Mask ? 1 : 0);
        return created;
    }

    readonly record struct Row(int Top, int Height, int Used);

    /// <summary>
    /// Sizes are multiples of 1 / <see cref="SizeSteps"/>, and the horizontal shift is a multiple of 1 / <see
    /// cref="ShiftSteps"/>.
    /// </summary>
    readonly record struct GlyphKey(int Face, ushort Glyph, ushort Size, ushort Outline, byte Shift);
}

/// <summary>
/// A glyph's area in the atlas, in texture pixels from the top left, and the area in which it is shown, in real pixels from the
/// pen position on the baseline.
/// </summary>
readonly record struct GlyphCell(
    int X, int Y, int Width, int Height, float Left, float Top, float ShownWidth, float ShownHeight)
{
    public GlyphCell Scale(float by) => this with
    {
        Left = Left * by,
        Top = Top * by,
        ShownWidth = ShownWidth * by,
        ShownHeight = ShownHeight * by,
    };
}
