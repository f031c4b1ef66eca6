using System.Buffers.Binary;
using System.Runtime.InteropServices;
using Engine.Display;
using Engine.Graphics;

namespace Engine.Assets;

/// <summary>
/// Reads images: flags for the texture, width and height, and the pixels. They need no compression of their own, because bundles are
/// compressed. PNG would take much longer to decode.
/// </summary>
public sealed class PictureReader : AssetReader
{
    const int HeaderLength = 1 + 2 * sizeof(ushort);
    const byte Repeated = 1;
    const byte Sharp = 2;
    const byte Reduced = 4;
    const byte Grey = 8;

    /// <param name="smooth">Whether enlarged images are interpolated.</param>
    /// <param name="reduced">Whether the image is often shown at a smaller size, like the images of the UI.</param>
    /// <param name="grey">Whether the image has no colours, which halves its memory.</param>
    public static byte[] Pack(
        Picture picture, TextureWrap wrap = TextureWrap.Clamp, bool smooth = true, bool reduced = false, bool grey = false)
    {
        int flags = (wrap == TextureWrap.Repeat ? Repeated : 0) | (smooth ? 0 : Sharp)
            | (reduced ? Reduced : 0) | (grey ? Grey : 0);
        byte[] header = new byte[HeaderLength];
        header[0] = (byte)flags;
        BinaryPrimitives.WriteUInt16LittleEndian(header.AsSpan(1), checked((ushort)picture.Width));
        BinaryPrimitives.WriteUInt16LittleEndian(header.AsSpan(1 + sizeof(ushort)), checked((ushort)picture.Height));
        return [.. header, .. grey ? WithoutColors(picture.Pixels) : picture.Pixels];
    }

    public override object Read(BundleFile bundle, in BundleEntry entry, AssetParts parts)
    {
        var bytes = new PictureBytes(entry.Size);
        bundle.Read(entry, bytes.Span);
        return Check(bytes);
    }

    public override object Decode(string name, byte[] bytes, AssetParts parts)
    {
        var copy = new PictureBytes(bytes.Length);
        bytes.CopyTo(copy.Span);
        return Check(copy);
    }

    public override object Finish(object decoded, AssetParts parts)
    {
        using var picture = (PictureBytes)decoded;
        var bytes = picture.Span;
        byte flags = bytes[0];
        var wrap = (flags & Repeated) != 0 ? TextureWrap.Repeat : TextureWrap.Clamp;
        var kind = (flags & Grey) == 0 ? TextureKind.Color : TextureKind.Grey;
        var (width, height) = SizeOf(bytes);
        var texture = Screen.Gpu.CreateTexture(width, height, kind, wrap, smooth: (flags & Sharp) == 0, bytes[HeaderLength..]);
        if ((flags & Reduced) != 0)
            texture.AddMipmaps();
        return texture;
    }

    static PictureBytes Check(PictureBytes picture)
    {
        var bytes = picture.Span;
        if (bytes.Length < HeaderLength)
            throw new InvalidDataException("it is empty");
        var (width, height) = SizeOf(bytes);
        int bytesPerPixel = (bytes[0] & Grey) == 0 ? 4 : 2;
        return bytes.Length == HeaderLength + (long)width * height * bytesPerPixel
            ? picture
            : throw new InvalidDataException("it has the wrong number of pixels");
    }

    static (int Width, int Height) SizeOf(ReadOnlySpan<byte> bytes) =>
        (BinaryPrimitives.ReadUInt16LittleEndian(bytes[1..]), BinaryPrimitives.ReadUInt16LittleEndian(bytes[(1 + sizeof(ushort))..]));

    /// <summary>Keeps only the red channel, which equals the others in a grey image, and alpha.</summary>
    static byte[] WithoutColors(byte[] pixels)
    {
        byte[] grey = new byte[pixels.Length / 2];
        for (int i = 0; i < grey.Length; i += 2)
            (grey[i], grey[i + 1]) = (pixels[i * 2], pixels[i * 2 + 3]);
        return grey;
    }

    /// <summary>
    /// Memory that is released as soon as the GPU has the pixels. Arrays of this size would leave so much garbage that the garbage
    /// collector would keep running while a level is loading.
    /// </summary>
    sealed unsafe class PictureBytes : SafeBuffer
    {
        public PictureBytes(int length) : base(ownsHandle: true)
        {
            SetHandle((nint)NativeMemory.Alloc((nuint)length));
            Initialize((ulong)length);
        }

        public Span<byte> Span => new((void*)handle, (int)ByteLength);

        protected override bool ReleaseHandle()
        {
            NativeMemory.Free((void*)handle);
            return true;
        }
    }
}
