using System.Collections.Concurrent;
using Engine.Audio;
using SkiaSharp;

namespace Engine.Graphics;

/// <summary>
/// Decodes an animated WebP file in the background, a few frames ahead of playback. After the last frame, it continues with
/// the first one because the video may loop.
/// </summary>
sealed class VideoFile : IDisposable
{
    const int MaxDecodedFrames = 3;

    /// <summary>In milliseconds. Frames without a duration would otherwise cause an endless loop.</summary>
    const int MinFrameDuration = 10;

    readonly string path;
    readonly ConcurrentQueue<VideoFrame> decoded = new();
    readonly ConcurrentBag<byte[]> unusedPixels = [];

    /// <summary>Counts how many more frames may be decoded in advance.</summary>
    readonly SemaphoreSlim freeSlots = new(MaxDecodedFrames);

    volatile bool loaded;
    volatile bool failed;
    volatile bool closed;

    /// <param name="path">If the file doesn't exist yet, it is expected to be downloaded.</param>
    public VideoFile(string path)
    {
        this.path = path;
        Task.Run(Decode);
    }

    /// <summary>Whether size, duration and sound are known.</summary>
    public bool Loaded => loaded;

    public bool Failed => failed;

    public int Width { get; private set; }

    public int Height { get; private set; }

    /// <summary>In milliseconds.</summary>
    public double Duration { get; private set; }

    /// <summary>The sound from the Ogg file with the same name.</summary>
    public Clip? Sound { get; private set; }

    /// <summary>Returns the frame for a time, or null if it is the same as before.</summary>
    /// <param name="time">In milliseconds since the start, including previous loops.</param>
    public VideoFrame? TakeFrame(double time)
    {
        VideoFrame? latest = null;
        while (decoded.TryPeek(out var next) && next.Start <= time)
        {
            decoded.TryDequeue(out _);
            if (latest != null)
                Return(latest);
            latest = next;
        }
        return latest;
    }

    /// <summary>Returns the pixels of a frame for reuse.</summary>
    public void Return(VideoFrame picture)
    {
        unusedPixels.Add(picture.Pixels);
        freeSlots.Release();
    }

    public void Dispose()
    {
        closed = true;
        freeSlots.Release();
    }

    async Task Decode()
    {
        try
        {
            while (!File.Exists(path))
            {
                if (closed)
                    return;
                await Task.Delay(50);
            }
            await ReadSound(Path.ChangeExtension(path, ".ogg"));
            using var data = SKData.CreateCopy(await File.ReadAllBytesAsync(path));
            using var codec = SKCodec.Create(data);
            if (codec == null || Math.Max(codec.Info.Width, codec.Info.Height) > Picture.MaxSide)
                throw new InvalidDataException("it isn't an animated WebP file, or it is too large");
            await Decode(codec);
        }
        catch (Exception e)
        {
            // Damaged files can cause any type of exception.
            Log.Error($"The video {path} can't be played: {e.Message}");
            failed = true;
        }
    }

    async Task ReadSound(string soundPath)
    {
        if (!File.Exists(soundPath))
            return;
        try
        {
            Sound = Clip.Decode(soundPath, await File.ReadAllBytesAsync(soundPath));
        }
        catch (InvalidDataException e)
        {
            Log.Error($"The sound {soundPath} can't be played: {e.Message}");
        }
    }

    async Task Decode(SKCodec codec)
    {
        var info = new SKImageInfo(codec.Info.Width, codec.Info.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        int[] durations = [.. codec.FrameInfo.Select(frame => Math.Max(MinFrameDuration, frame.Duration))];
        if (durations.Length == 0)
            durations = [MinFrameDuration];
        (Width, Height, Duration) = (info.Width, info.Height, durations.Sum());
        loaded = true;

        // Most frames contain only the changes to the previous one.
        byte[] current = new byte[info.BytesSize];
        double start = 0;
        for (int i = 0; ; i = (i + 1) % durations.Length)
        {
            await freeSlots.WaitAsync();
            if (closed)
                return;
            Decode(codec, info, i, current);
            byte[] pixels = unusedPixels.TryTake(out byte[]? used) ? used : new byte[current.Length];
            current.CopyTo(pixels, 0);
            decoded.Enqueue(new VideoFrame(start, pixels));
            start += durations[i];
        }
    }

    static unsafe void Decode(SKCodec codec, SKImageInfo info, int index, byte[] into)
    {
        fixed (byte* start = into)
        {
            var result = codec.GetPixels(info, (nint)start, new SKCodecOptions(index, index - 1));
            if (result != SKCodecResult.Success)
                throw new InvalidDataException($"frame {index} is damaged ({result})");
        }
    }
}

/// <param name="Start">The time at which the frame is shown, in milliseconds.</param>
sealed record VideoFrame(double Start, byte[] Pixels);
