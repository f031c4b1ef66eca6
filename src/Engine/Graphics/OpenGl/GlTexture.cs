using System.Buffers;
using Silk.NET.OpenGL;

namespace Engine.Graphics.OpenGl;

/// <summary>An OpenGL texture. Its frame buffer is created when it is needed for drawing or reading.</summary>
sealed unsafe class GlTexture : Texture
{
    const int MaxBytesPerUpload = 1 << 18;

    uint frameBuffer;
    uint depthBuffer;
    bool hasMipmaps;

    /// <summary>Called if the texture was garbage-collected without being disposed.</summary>
    ~GlTexture() => Owner.DeleteLater(Release);

    public uint Id { get; private set; }

    /// <summary>The frame buffer for drawing to the texture and reading it.</summary>
    public uint FrameBuffer
    {
        get
        {
            if (frameBuffer == 0)
                CreateFrameBuffer();
            return frameBuffer;
        }
    }

    public long Bytes { get; private set; }

    GlGpu Owner => (GlGpu)Gpu;

    public PixelFormat Format => Kind switch
    {
        TextureKind.Mask => PixelFormat.Red,
        TextureKind.Grey => PixelFormat.RG,
        _ => PixelFormat.Rgba,
    };

    InternalFormat InternalFormat => Kind switch
    {
        TextureKind.Mask => InternalFormat.R8,
        TextureKind.Grey => InternalFormat.RG8,
        _ => InternalFormat.Rgba8,
    };

    public void Create(ReadOnlySpan<byte> pixels)
    {
        var gl = Owner.Gl;
        Id = gl.GenTexture();
        AddBytes((long)Width * Height * BytesPerPixel);
        Owner.BindToChange(this);
        gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat, (uint)Width, (uint)Height, 0,
            Format, PixelType.UnsignedByte, null);
        int filter = (int)(Smooth ? GLEnum.Linear : GLEnum.Nearest);
        int edge = (int)(Wrap == TextureWrap.Repeat ? GLEnum.Repeat : GLEnum.ClampToEdge);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, filter);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMagFilter, filter);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapS, edge);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapT, edge);
        if (Kind == TextureKind.Grey)
        {
            ReadOnlySpan<int> channels = [(int)GLEnum.Red, (int)GLEnum.Red, (int)GLEnum.Red, (int)GLEnum.Green];
            gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureSwizzleRgba, channels);
        }
        if (!pixels.IsEmpty)
            Write(Area, pixels);

        // Ground textures repeat into the distance, where they would flicker without mipmaps.
        if (Wrap == TextureWrap.Repeat && Smooth && Kind is TextureKind.Color or TextureKind.Grey)
            GenerateMipmaps();
    }

    public override void AddMipmaps()
    {
        if (hasMipmaps || !Smooth)
            return;
        GenerateMipmaps();

        // Allow only two mipmap levels, because neighbouring images of an atlas would mix in smaller mipmaps. Mipmaps
        // look blurry, so the bias makes the GPU use them only at smaller sizes.
        Owner.Gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMaxLevel, 2);
        Owner.Gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureLodBias, -0.5f);
    }

    public void Write(Box area, ReadOnlySpan<byte> pixels)
    {
        Owner.BindToChange(this);
        int rowBytes = area.Width * BytesPerPixel;

        // Convert large images in parts, to avoid a temporary copy of the whole image.
        int maxRows = Math.Max(1, MaxBytesPerUpload / rowBytes);
        byte[] flipped = ArrayPool<byte>.Shared.Rent(maxRows * rowBytes);
        for (int y = 0; y < area.Height; y += maxRows)
        {
            int rows = Math.Min(maxRows, area.Height - y);
            FlipRows(pixels[(y * rowBytes)..], flipped, rowBytes, rows);
            fixed (byte* start = flipped)
            {
                Owner.Gl.TexSubImage2D(TextureTarget.Texture2D, 0, area.X, Height - area.Y - y - rows,
                    (uint)area.Width, (uint)rows, Format, PixelType.UnsignedByte, start);
            }
        }
        ArrayPool<byte>.Shared.Return(flipped);
        if (hasMipmaps)
            Owner.Gl.GenerateMipmap(TextureTarget.Texture2D);
    }

    /// <summary>
    /// Reverses the order of rows. OpenGL's images start with the bottom row, and all others with the top row.
    /// </summary>
    public static void FlipRows(ReadOnlySpan<byte> from, Span<byte> to, int rowBytes, int rows)
    {
        for (int y = 0; y < rows; y++)
            from.Slice(y * rowBytes, rowBytes).CopyTo(to[((rows - 1 - y) * rowBytes)..]);
    }

    protected override void Release()
    {
        Owner.RemoveTexture(this);
        Owner.Gl.DeleteTexture(Id);
        if (frameBuffer != 0)
            Owner.Gl.DeleteFramebuffer(frameBuffer);
        if (depthBuffer != 0)
            Owner.Gl.DeleteRenderbuffer(depthBuffer);
        (Id, frameBuffer, depthBuffer) = (0, 0, 0);
    }

    void AddBytes(long more)
    {
        Bytes += more;
        Owner.TextureBytes += more;
    }

    void GenerateMipmaps()
    {
        hasMipmaps = true;
        AddBytes(Bytes / 3); // All smaller copies together have a third of the pixels.
        Owner.BindToChange(this);
        Owner.Gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)GLEnum.LinearMipmapLinear);
        Owner.Gl.GenerateMipmap(TextureTarget.Texture2D);
    }

    void CreateFrameBuffer()
    {
        var gl = Owner.Gl;
        frameBuffer = gl.GenFramebuffer();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, frameBuffer);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0,
            TextureTarget.Texture2D, Id, 0);
        if (Kind != TextureKind.DepthTarget)
            return;
        depthBuffer = gl.GenRenderbuffer();
        gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, depthBuffer);
        gl.RenderbufferStorage(RenderbufferTarget.Renderbuffer, InternalFormat.DepthComponent24, (uint)Width, (uint)Height);
        gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment,
            RenderbufferTarget.Renderbuffer, depthBuffer);
    }
}
