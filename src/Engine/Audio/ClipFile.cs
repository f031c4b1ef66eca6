using System.IO.Hashing;

namespace Engine.Audio;

/// <summary>A clip as it lies in its bank; decoded in the background when it is first wanted.</summary>
/// <param name="check">A checksum of the bytes.</param>
sealed class ClipFile(string name, ReadOnlyMemory<byte> bytes, uint check)
{
    /// <summary>Of a clip that is kept: about twenty seconds. Music is decoded again rather than fill the memory.</summary>
    const int MostSamples = 1 << 20;

    /// <summary>A longer one, for as long as somebody plays it.</summary>
    readonly WeakReference<Clip?> played = new(null);

    volatile Clip? clip;
    bool wanted;

    public ClipFile(Clip decoded) : this("", default, 0) => (clip, wanted) = (decoded, true);

    /// <summary>None until it is decoded.</summary>
    public Clip? Clip
    {
        get
        {
            if (played.TryGetTarget(out var music))
                return music;
            if (!wanted)
            {
                wanted = true;
                Task.Run(Decode);
            }
            var decoded = clip;
            if (decoded?.Samples.Length > MostSamples && !bytes.IsEmpty)
            {
                played.SetTarget(decoded);
                (clip, wanted) = (null, false);
            }
            return decoded;
        }
    }

    void Decode()
    {
        try
        {
            if (Crc32.HashToUInt32(bytes.Span) != check)
                throw new InvalidDataException("its bytes are damaged");
            clip = Clip.Decode(name, bytes);
        }
        catch (InvalidDataException e)
        {
            Log.Error($"The sound {name} can't be played: {e.Message}");
        }
        catch (Exception e)
        {
            Log.Error($"Decoding the sound {name}", e);
        }
        // Whoever plays it has ended then, rather than wait for ever.
        clip ??= Clip.Silence;
    }
}
