using System.Numerics;

namespace Game;

/// <summary>Encrypts and decrypts message bodies with a key.</summary>
/// <remarks>
/// Each body uses the key stream from its start. So the stream is generated only once, as long as the longest body so far.
/// </remarks>
[NotReplaceable]
public sealed class RC4
{
    readonly byte[] state = new byte[256];
    byte[] stream = new byte[1024];
    int made;
    byte first;
    byte second;

    public RC4(ReadOnlySpan<byte> key)
    {
        if (key.IsEmpty)
            throw new ArgumentException("A cipher needs a key.", nameof(key));
        for (int i = 0; i < 256; i++)
            state[i] = (byte)i;
        byte other = 0;
        for (int i = 0; i < 256; i++)
        {
            other += (byte)(state[i] + key[i % key.Length]);
            (state[i], state[other]) = (state[other], state[i]);
        }
    }

    /// <summary>Encrypts or decrypts; both are the same operation.</summary>
    public void Transform(ReadOnlySpan<byte> from, Span<byte> to)
    {
        if (made < from.Length)
            Extend(from.Length);
        int done = 0;
        for (; done + Vector<byte>.Count <= from.Length; done += Vector<byte>.Count)
            (new Vector<byte>(from[done..]) ^ new Vector<byte>(stream, done)).CopyTo(to[done..]);
        for (; done < from.Length; done++)
            to[done] = (byte)(from[done] ^ stream[done]);
    }

    void Extend(int length)
    {
        if (stream.Length < length)
            Array.Resize(ref stream, Math.Max(length, stream.Length * 2));
        while (made < stream.Length)
        {
            first++;
            second += state[first];
            (state[first], state[second]) = (state[second], state[first]);
            stream[made++] = state[(byte)(state[first] + state[second])];
        }
    }
}
