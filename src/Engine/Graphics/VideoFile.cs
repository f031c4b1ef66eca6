using System.Collections.Concurrent;
using Engine.Audio;
using SkiaSharp;

namespace Engine.Graphics;

/// <summary>
/// The pictures of an animated WebP, decoded in the background a few ahead of those who look at them. After the last one the
/// first follows, as the video may begin again.
/// </summary>
sealed class VideoFile : IDisposable
{
    const int Ahead = 3;

    /// <summary>Pictures that name no time would follow each other for ever.</summary>
    const int ShortestPicture = 10;

    readonly string path;
    readonly ConcurrentQueue<VideoPicture> ready = new();
    readonly ConcurrentBag<byte[]> free = [];
    readonly SemaphoreSlim room = new(Ahead);
    volatile bool loaded;
    volatile bool failed;
    volatile bool closed;

    /// <param name="path">May still be on its way: it is waited for.</param>
    public VideoFile(string path)
    {
        this.path = path;
        Task.Run(Decode);
    }

    /// <summary>Size, duration and sound are known, and pictures come.</summary>
    public bool Loaded => loaded;

    public bool Failed => failed;

    public int Width { get; private set; }

    public int Height { get; private set; }

    /// <summary>In milliseconds.</summary>
    public double Duration { get; private set; }

    /// <summary>That of the Ogg file beside it.</summary>
    public Clip? Sound { get; private set; }

    /// <summary>The latest picture that has begun, if it is another than before.</summary>
    /// <param name="time">Milliseconds from the start; goes on counting when the video begins again.</param>
    public VideoPicture? TakeAt(double time)
    {
        VideoPicture? latest = null;
        while (ready.TryPeek(out var next) && next.Start <= time)
        {
            ready.TryDequeue(out _);
            if (latest != null)
                GiveBack(latest);
            latest = next;
        }
        return latest;
    }

    /// <summary>The pixels were used, and can be written anew.</summary>
    public void GiveBack(VideoPicture picture)
    {
        free.Add(picture.Pixels);
        room.Release();
    }

    public void Dispose()
    {
        closed = true;
        room.Release();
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
            if (codec == null || Math.Max(codec.Info.Width, codec.Info.Height) > Picture.LongestSide)
                throw new InvalidDataException("it is no animated WebP, or too large");
            await Decode(codec);
        }
        catch (Exception e)
        {
            // A damaged file can fail in any way.
            Log.Error($"The video {path} can't be played: {e.Message}");
            failed = true;
        }
    }

    async Task ReadSound(string beside)
    {
        if (!File.Exists(beside))
            return;
        try
        {
            Sound = Clip.Decode(beside, await File.ReadAllBytesAsync(beside));
        }
        catch (InvalidDataException e)
        {
            Log.Error($"The sound {beside} can't be played: {e.Message}");
        }
    }

    async Task Decode(SKCodec codec)
    {
        var info = new SKImageInfo(codec.Info.Width, codec.Info.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        int[] durations = [.. codec.FrameInfo.Select(frame => Math.Max(ShortestPicture, frame.Duration))];
        if (durations.Length == 0)
            durations = [ShortestPicture];
        (Width, Height, Duration) = (info.Width, info.Height, durations.Sum());
        loaded = true;

        // Most pictures only say what changed since the one before.
        byte[] whole = new byte[info.BytesSize];
        double start = 0;
        for (int i = 0; ; i = (i + 1) % durations.Length)
        {
            await room.WaitAsync();
            if (closed)
                return;
            Decode(codec, info, i, whole);
            byte[] pixels = free.TryTake(out byte[]? used) ? used : new byte[whole.Length];
            whole.CopyTo(pixels, 0);
            ready.Enqueue(new VideoPicture(start, pixels));
            start += durations[i];
        }
    }

    static unsafe void Decode(SKCodec codec, SKImageInfo info, int index, byte[] into)
    {
        fixed (byte* start = into)
        {
            var result = codec.GetPixels(info, (nint)start, new SKCodecOptions(index, index - 1));
            if (result != SKCodecResult.Success)
                throw new InvalidDataException($"its picture {index} is damaged ({result})");
        }
    }
}

/// <param name="Start">When it is shown, in milliseconds.</param>
sealed record VideoPicture(double Start, byte[] Pixels);
