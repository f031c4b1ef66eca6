/*
 * Handles the protobuf wire format by hand for a message with three fields: body, id and seed.
 * TryRead walks over the fields and only notes where the body lies, while Write puts the body,
 * encrypted if there is a cipher, straight into the target. Both rest on the same variable-length
 * number code. Write omits empty or zero fields, which TryRead reports as the same defaults.
 */
namespace Game;

/// <summary>
/// Reads and writes a <see cref="MsgHead"/> in place, which avoids allocating a message object and a copy of the body for each frame.
/// </summary>
[NotReplaceable]
readonly ref struct Envelope
{
    /// <summary>
    /// A tag is the field number shifted left by three, plus the wire type: 2 for bytes with a
    /// length, 0 for a number.
    /// </summary>
    const uint DataTag = MsgHead.DataFieldNumber << 3 | 2;
    const uint IdTag = MsgHead.IdFieldNumber << 3;
    const uint SeedTag = MsgHead.SeedFieldNumber << 3;

    /// <summary>How many bytes an envelope adds to its body at most: three tags, a length and two numbers.</summary>
    public const int MaxOverhead = 3 + 5 + 5 + 10;

    public uint Id { get; private init; }

    public int Seed { get; private init; }

    /// <summary>
    /// Positions within the bytes given to TryRead, so slice those same bytes. The body is still as
    /// it was sent; decrypting is left to the caller.
    /// </summary>
    public Range Data { get; private init; }

    /// <returns>False if the bytes aren't a valid envelope.</returns>
    public static bool TryRead(ReadOnlySpan<byte> bytes, out Envelope envelope)
    {
        envelope = default;
        uint id = 0;
        int seed = 0;
        Range data = default;
        int position = 0;
        while (position < bytes.Length)
        {
            if (!TryReadNumber(bytes, ref position, out ulong tag) || tag >> 3 == 0)
                return false;
            ulong number = 0;
            int length = 0;
            switch (tag & 7) // The wire type.
            {
                case 0 when TryReadNumber(bytes, ref position, out number):
                    break;
                case 1:
                    length = sizeof(ulong);
                    break;
                // The size is compared as an unsigned 64-bit number before the cast, so a huge one
                // can't turn into a negative length.
                case 2 when TryReadNumber(bytes, ref position, out ulong size) && size <= (ulong)(bytes.Length - position):
                    length = (int)size;
                    break;
                case 5:
                    length = sizeof(uint);
                    break;
                default:
                    return false;
            }
            if (length > bytes.Length - position)
                return false;
            // Unknown fields are skipped, and if a field occurs twice, the last one counts.
            if (tag == IdTag)
                id = (uint)number;
            else if (tag == SeedTag)
                seed = (int)number;
            else if (tag == DataTag)
                data = position..(position + length);
            position += length;
        }
        envelope = new Envelope { Id = id, Seed = seed, Data = data };
        return true;
    }

    /// <param name="to">Needs room for the body and <see cref="MaxOverhead"/>.</param>
    /// <returns>The number of bytes written.</returns>
    public static int Write(Span<byte> to, uint id, int seed, ReadOnlySpan<byte> body, RC4? cipher)
    {
        int position = 0;
        if (!body.IsEmpty)
        {
            WriteNumber(to, ref position, DataTag);
            WriteNumber(to, ref position, (ulong)body.Length);
            // RC4 keeps the length, so the body length written above holds for the encrypted bytes
            // too.
            if (cipher == null)
                body.CopyTo(to[position..]);
            else
                cipher.Transform(body, to[position..]);
            position += body.Length;
        }
        if (id != 0)
        {
            WriteNumber(to, ref position, IdTag);
            WriteNumber(to, ref position, id);
        }
        if (seed != 0)
        {
            WriteNumber(to, ref position, SeedTag);
            // A negative seed is extended to 64 bits and takes ten bytes; the cast to int in
            // TryRead restores it.
            WriteNumber(to, ref position, (ulong)seed);
        }
        return position;
    }

    static bool TryReadNumber(ReadOnlySpan<byte> bytes, ref int position, out ulong number)
    {
        number = 0;
        // Seven bits per byte, lowest first: AC 02 gives 44 + (2 << 7) = 300. Input that ends
        // early or runs past ten bytes fails.
        for (int shift = 0; shift < 70 && position < bytes.Length; shift += 7)
        {
            byte next = bytes[position++];
            number |= (ulong)(next & 0x7F) << shift;
            if (next < 0x80)
                return true;
        }
        return false;
    }

    static void WriteNumber(Span<byte> to, ref int position, ulong number)
    {
        for (; number >= 0x80; number >>= 7)
            to[position++] = (byte)(number | 0x80);
        to[position++] = (byte)number;
    }
}
