using System.IO.Hashing;

namespace Engine.Audio;

/// <summary>A clip in a sound bank. It is decoded in the background when it is first needed.</summary>
/// <param name="checksum">The checksum of the data.</param>
sealed class ClipFile(string name, ReadOnlyMemory<byte> bytes, uint checksum)
{
    /// <summary>Long clips are only kept in memory while they are in use.</summary>
    readonly WeakReference<Task<Clip>?> latest = new(null);

    volatile Task<Clip>? cached;

    public ClipFile(Clip decoded) : this("", default, 0) => cached = Task.FromResult(decoded);

    /// <returns>The clip. Keep the task until playback has ended. Otherwise, the memory of long clips is released.</returns>
    public Task<Clip> Load()
    {
        if (cached is { } loaded)
            return loaded;
        if (!latest.TryGetTarget(out var loading))
            latest.SetTarget(loading = Task.Run(Decode));
        return loading;
    }

    Clip Decode()
    {
        var clip = Read();
        if (clip.Samples.Length <= Clip.MaxCachedSamples)
            cached = Task.FromResult(clip);
        return clip;
    }

    Clip Read()
    {
        try
        {
            if (Crc32.HashToUInt32(bytes.Span) != checksum)
                throw new InvalidDataException("its bytes are damaged");
            return Clip.Decode(name, bytes);
        }
        catch (InvalidDataException e)
        {
            Log.Error($"The sound {name} can't be played: {e.Message}");
        }
        catch (Exception e)
        {
            Log.Error($"The sound {name} can't be decoded", e);
        }
        // An empty clip ends immediately. Otherwise, callers would wait forever.
        return Clip.Silence;
    }
}
