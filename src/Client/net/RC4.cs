using System.Numerics;

namespace Game;

/// <summary>Encrypts and decrypts message bodies with a key.</summary>
/// <remarks>
/// Each body uses the key stream from its start. So the stream is generated only once, and extended when a longer body arrives.
/// </remarks>
[NotReplaceable]
public sealed class RC4
{
    readonly byte[] state = new byte[256];
    byte[] stream = new byte[1024];
    int generatedLength;
    byte firstIndex;
    byte secondIndex;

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
        if (generatedLength < from.Length)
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
        while (generatedLength < stream.Length)
        {
            firstIndex++;
            secondIndex += state[firstIndex];
            (state[firstIndex], state[secondIndex]) = (state[secondIndex], state[firstIndex]);
            stream[generatedLength++] = state[(byte)(state[firstIndex] + state[secondIndex])];
        }
    }
}
