/*
 * Keeps textures as byte arrays and collects passes in a list until Present hands that list over
 * as LastFrame. CreateTexture, Write and Read share one layout: rows from the top without padding,
 * BytesPerPixel bytes per pixel. With KeepContent off, areas are still checked and textures and
 * frames counted, but no pixels or passes are stored.
 */
namespace Engine.Graphics;

/// <summary>
/// Draws nothing, but records all items and keeps the pixels of textures. For tests and for running without a window.
/// </summary>
public sealed class NullGpu : IGpu
{
    List<DrawnPass> current = [];

    public NullGpu() => Targets = new TargetPool(this);

    public ShaderValues Globals { get; } = new();

    public bool Closed { get; private set; }

    public TargetPool Targets { get; }

    public int TextureCount { get; private set; }

    public long TextureBytes => 0;

    public int DrawCalls => 0;

    /// <summary>The number of presented frames.</summary>
    public int Frames { get; private set; }

    /// <summary>Whether to keep items and pixels. Can be disabled to save memory.</summary>
    public bool KeepContent { get; init; } = true;

    /// <summary>The content of the last presented frame.</summary>
    public IReadOnlyList<DrawnPass> LastFrame { get; private set; } = [];

    public Texture CreateTexture(
        int width, int height, TextureKind kind, TextureWrap wrap, bool smooth, ReadOnlySpan<byte> pixels)
    {
        var texture = new NullTexture { Gpu = this, Width = width, Height = height, Kind = kind, Wrap = wrap, Smooth = smooth };
        texture.Pixels = KeepContent ? new byte[width * height * texture.BytesPerPixel] : [];
        TextureCount++;
        if (!pixels.IsEmpty)
            Write(texture, texture.Area, pixels);
        return texture;
    }

    public void Write(Texture texture, Box area, ReadOnlySpan<byte> pixels)
    {
        // Comes before the KeepContent test, so arguments are checked even when no pixels are
        // stored.
        Texture.Check(area, texture.Width, texture.Height, texture.BytesPerPixel, pixels.Length);
        if (!KeepContent)
            return;
        int size = texture.BytesPerPixel;
        for (int y = 0; y < area.Height; y++)
        {
            var row = pixels.Slice(y * area.Width * size, area.Width * size);
            // With a texture 8 pixels wide, 4 bytes per pixel and an area at 2,1, the first row
            // goes to byte (1 * 8 + 2) * 4 = 40.
            row.CopyTo(((NullTexture)texture).Pixels.AsSpan(((area.Y + y) * texture.Width + area.X) * size));
        }
    }

    public void Read(Texture? texture, Box area, Span<byte> pixels)
    {
        if (texture != null)
            Texture.Check(area, texture.Width, texture.Height, texture.BytesPerPixel, pixels.Length);
        if (texture == null || !KeepContent)
        {
            // No pixels exist here, so the caller gets zeros instead of its buffer's old content.
            pixels.Clear();
            return;
        }
        int size = texture.BytesPerPixel;
        for (int y = 0; y < area.Height; y++)
        {
            int start = ((area.Y + y) * texture.Width + area.X) * size;
            ((NullTexture)texture).Pixels.AsSpan(start, area.Width * size).CopyTo(pixels[(y * area.Width * size)..]);
        }
    }

    public bool Prepare(Shader shader) => true;

    public void Draw(in DrawPass pass, ReadOnlySpan<DrawItem> items)
    {
        // The span is valid only during the call, so the items are copied. Meshes and materials
        // are references, so later changes to them show in the record.
        if (KeepContent)
            current.Add(new DrawnPass(pass, items.ToArray()));
    }

    public void Present()
    {
        Targets.NextFrame();
        Frames++;
        LastFrame = current;
        // LastFrame now holds the old list, so a new one keeps later draws out of it.
        current = KeepContent ? [] : current;
    }

    public void Dispose() => Closed = true;

    sealed class NullTexture : Texture
    {
        public byte[] Pixels = [];

        /// <summary>
        /// Balances the increment in CreateTexture.
        /// </summary>
        protected override void Release() => ((NullGpu)Gpu).TextureCount--;
    }
}

/// <summary>A call of <see cref="IGpu.Draw"/>.</summary>
public sealed record DrawnPass(DrawPass Pass, DrawItem[] Items);
