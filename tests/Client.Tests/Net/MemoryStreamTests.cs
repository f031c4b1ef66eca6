/*
 * Checks GMemoryStream, a ring buffer whose content lies between Header and Tail. The ring tests
 * repeat their steps from each possible start, so that values are cut by the ring's end at each
 * position. The last test covers unpacking, which gives null instead of a ring when it fails.
 */
using System.Text;

namespace Game.Tests;

public sealed class MemoryStreamTests
{
    [Fact]
    public void FullRing_HoldsOneByteLessThanItsLength()
    {
        for (int start = 0; start < 7; start++)
        {
            // Header and Tail at the same place mean an empty ring. A seventh byte would bring
            // them together again, so a full ring would look empty.
            var ring = new GMemoryStream(7) { Header = start, Tail = start };
            Assert.True(ring.Write([1, 2, 3, 4, 5, 6]));
            Assert.False(ring.WriteByte(7));
            var read = new byte[9];
            Assert.Equal(6, ring.Read(read));
            Assert.Equal([1, 2, 3, 4, 5, 6, 0, 0, 0], read);
            // An empty ring also reads as 0, so the result doesn't tell it from a stored zero.
            Assert.Equal(0, ring.ReadByte());
            ring.WriteByte(9);
            Assert.Equal(9, ring.ReadByte());
        }
    }

    [Fact]
    public void ValuesAcrossTheRingsEnd_AreReadBack()
    {
        for (int start = 0; start < 40; start++)
        {
            var ring = new GMemoryStream(40) { Header = start, Tail = start };
            ring.WriteInt32(-2);
            ring.WriteFloat(1.5f);
            Assert.True(ring.StartWriteBlob());
            ring.WriteString("añb");
            Assert.True(ring.EndWriteBlob());
            int at = start;
            Assert.Equal(-2, ring.Get<int>(ref at));
            Assert.Equal(1.5f, ring.Get<float>(ref at));
            Assert.Equal(9, ring.Get<int>(ref at)); // the length of the blob: the string's length, its 4 bytes and a zero
            Assert.Equal("añb", ring.GetString(Encoding.UTF8, ref at));
            Assert.Equal(0, ring.Get<ushort>(ref at)); // only the string's final zero is left, too little for a ushort
            // The failed read has moved the position over the one remaining byte, to the Tail.
            Assert.Equal(ring.Tail, at);

            // The key is set only after the plain values are checked. GetCrc below combines bytes
            // by XOR: two of the three FF cancel each other, which leaves FE ^ FF = 1.
            ring.Key = [0x5A];

            // The first value consists of the bytes FE, FF, FF and FF.
            Assert.Equal(0xFE ^ 0xFF, ring.GetCrc(start, 4));
            Assert.Equal(4, ring.CryptBuffer(start, 4));
            var other = new GMemoryStream(9) { Key = ring.Key };
            int copied = 0;
            Assert.True(other.CopyFromStream(ring, start, 4, ref copied));
            // Makes the copied bytes the content of this ring; the limit of 4 below depends on it.
            // Crypting them a second time with the same key restores -2.
            other.Tail = copied;
            Assert.Equal(4, other.CryptBuffer(0, count: 99)); // there are only 4 bytes
            at = 0;
            Assert.Equal(-2, other.Get<int>(ref at));
        }
    }

    [Theory]
    [InlineData(0, true)]
    [InlineData(300_000, true)]
    [InlineData(17 << 20, false)]
    public void DecompressedData_HasALimit(int length, bool accepted)
    {
        var ring = GMemoryStream.DecompressBuffer(Zlib.Pack(new byte[length]));
        // For 17 MiB there is no ring, so both sides are null. The limit lies somewhere between
        // 300,000 bytes and that.
        Assert.Equal(accepted ? length : null, ring?.GetLength(ring.Header, ring.Tail));
        Assert.Null(GMemoryStream.DecompressBuffer([1, 2, 3]));
    }
}
