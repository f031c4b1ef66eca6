using System.Runtime.InteropServices;
using System.Text;
using Engine;

namespace Game;

// Numbers, strings and blocks, in little-endian order. Writes return false and change nothing if there isn't enough room.
public sealed partial class GMemoryStream
{
    /// <summary>A small malicious input could decompress to gigabytes.</summary>
    const int MaxDecompressed = 16 << 20;

    int blobStart;

    /// <summary>The key for <see cref="CryptBuffer"/>, which only uses the first byte.</summary>
    public byte[] Key { get; set; } = [];

    public bool Write(ReadOnlySpan<byte> source)
    {
        int at = Tail;
        if (!AddBuffer(source, ref at))
            return false;
        Tail = at;
        return true;
    }

    public bool WriteByte(byte value) => Write([value]);

    public bool WriteInt32(int value) => Write(BytesOf(ref value));

    public bool WriteFloat(float value) => Write(BytesOf(ref value));

    public bool WriteByteNotMoveTail(byte value, ref int at) => AddBuffer([value], ref at);

    public bool WriteUShortNotMoveTail(ushort value, ref int at) => AddBuffer(BytesOf(ref value), ref at);

    public bool WriteInt32NotMoveTail(int value, ref int at) => AddBuffer(BytesOf(ref value), ref at);

    public bool WriteUInt32NotMoveTail(uint value, ref int at) => AddBuffer(BytesOf(ref value), ref at);

    /// <summary>Reserves bytes that are written later.</summary>
    public bool AddBlank(int count)
    {
        if (count >= Length - GetLength(Header, Tail))
            return false;
        Tail += count;
        return true;
    }

    /// <summary>Starts a block whose length is written before it.</summary>
    public bool StartWriteBlob()
    {
        blobStart = Tail;
        return AddBlank(sizeof(int));
    }

    public bool EndWriteBlob()
    {
        int at = blobStart;
        return WriteInt32NotMoveTail(GetLength(blobStart, Tail) - sizeof(int), ref at);
    }

    /// <summary>Writes the length in bytes, the UTF-8 bytes and a zero.</summary>
    public bool WriteString(string? text)
    {
        byte[] letters = Encoding.UTF8.GetBytes(text ?? "");
        int length = letters.Length;
        return Write([.. BytesOf(ref length), .. letters, 0]);
    }

    /// <summary>Reads as many bytes as available.</summary>
    public int Read(Span<byte> to)
    {
        int count = GetBuffer(to, Header);
        Header += count;
        return count;
    }

    /// <returns>0 if there are no bytes left.</returns>
    public byte ReadByte()
    {
        byte value = 0;
        Read(new Span<byte>(ref value));
        return value;
    }

    /// <summary>Copies bytes without removing them.</summary>
    public int GetBuffer(Span<byte> to, int from)
    {
        int count = Math.Min(to.Length, GetLength(from, Tail));
        CopyBuffer(to[..count], from);
        return count;
    }

    /// <summary>Reads a number and advances the position. Returns 0 if there aren't enough bytes.</summary>
    public T Get<T>(ref int at) where T : unmanaged
    {
        T value = default;
        var part = BytesOf(ref value);
        int count = GetBuffer(part, at);
        at = Wrap(at + count);
        return count == part.Length ? value : default;
    }

    /// <param name="length">In bytes. If negative, the length is read first.</param>
    public string GetString(Encoding encoding, ref int at, int length = -1)
    {
        if (length < 0)
            length = Get<int>(ref at);
        var letters = new byte[Math.Clamp(length, 0, GetLength(at, Tail))];
        at = Wrap(at + GetBuffer(letters, at));
        return encoding.GetString(letters);
    }

    /// <summary>XORs all bytes of a range.</summary>
    public byte GetCrc(int start, int count)
    {
        byte sum = 0;
        start %= Length;
        for (int remaining = Math.Min(count, GetLength(start, Tail)); remaining > 0; remaining--, start = Wrap(start + 1))
            sum ^= bytes[start];
        return sum;
    }

    /// <summary>Encrypts or decrypts a range in place.</summary>
    public int CryptBuffer(int start, int count)
    {
        start %= Length;
        int changed = Math.Clamp(count, 0, GetLength(start, Tail));
        for (int remaining = changed; remaining > 0; remaining--, start = Wrap(start + 1))
            bytes[start] ^= Key[0];
        return changed;
    }

    /// <summary>Copies a range of another stream into this one.</summary>
    public bool CopyFromStream(GMemoryStream source, int from, int count, ref int at)
    {
        var part = new byte[Math.Min(count, source.GetLength(from, source.Tail))];
        source.CopyBuffer(part, from);
        return AddBuffer(part, ref at);
    }

    /// <summary>Decompresses zlib data into a new stream.</summary>
    /// <returns>Null if the data is invalid or too large.</returns>
    public static GMemoryStream? DecompressBuffer(ReadOnlySpan<byte> compressed)
    {
        try
        {
            byte[] inflated = Decompression.ReadAvailable(compressed.ToArray(), MaxDecompressed);
            var ring = new GMemoryStream(inflated.Length + 1);
            ring.Write(inflated);
            return ring;
        }
        catch (InvalidDataException e)
        {
            Log.Error($"{compressed.Length} compressed bytes are rejected: {e.Message}");
            return null;
        }
    }

    static Span<byte> BytesOf<T>(ref T value) where T : unmanaged => MemoryMarshal.AsBytes(new Span<T>(ref value));
}
