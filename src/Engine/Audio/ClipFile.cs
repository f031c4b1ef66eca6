using System.IO.Hashing;

namespace Engine.Audio;

/// <summary>A clip as it lies in its bank; decoded in the background when it is first wanted.</summary>
/// <param name="check">A checksum of the bytes.</param>
sealed class ClipFile(string name, ReadOnlyMemory<byte> bytes, uint check)
{
    /// <summary>A longer one, for as long as somebody waits for it or plays it.</summary>
    readonly WeakReference<Task<Clip>?> latest = new(null);

    volatile Task<Clip>? kept;

    public ClipFile(Clip decoded) : this("", default, 0) => kept = Task.FromResult(decoded);

    /// <returns>To be held until the clip has been played.</returns>
    public Task<Clip> Load()
    {
        if (kept is { } there)
            return there;
        if (!latest.TryGetTarget(out var loading))
            latest.SetTarget(loading = Task.Run(Decode));
        return loading;
    }

    Clip Decode()
    {
        var clip = Read();
        if (clip.Samples.Length <= Clip.MostSamples)
            kept = Task.FromResult(clip);
        return clip;
    }

    Clip Read()
    {
        try
        {
            if (Crc32.HashToUInt32(bytes.Span) != check)
                throw new InvalidDataException("its bytes are damaged");
            return Clip.Decode(name, bytes);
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
        return Clip.Silence;
    }
}
