using Engine.Display;
using Engine.Scenes;

namespace Engine.Graphics;

/// <summary>
/// Records what is on the screen, without sound, until it is destroyed. <see cref="VideoPlayer"/> plays the file.
/// </summary>
/// <param name="ended">Told on the main thread when all is written, or what has gone wrong.</param>
public sealed class VideoRecorder(string path, Action<Exception?> ended) : Component
{
    /// <summary>Seconds between two pictures.</summary>
    const double Interval = 0.1;

    /// <summary>Seconds after which it ends by itself: one that was forgotten would fill the disk.</summary>
    const double Longest = 600;

    /// <summary>A slow machine leaves out pictures rather than fill its memory.</summary>
    const int MostWaiting = 4;

    readonly double begun = Clock.RealTime;
    Task writing = Task.CompletedTask;
    VideoWriter? file;
    Picture? latest;
    double latestTime;
    double nextTime;
    int waiting;

    /// <summary>While nobody sees the game, no picture comes.</summary>
    bool asked;
    (int Width, int Height) size;

    string Unfinished => path + ".part";

    protected override void OnFrame()
    {
        if (asked || Clock.RealTime < nextTime || Volatile.Read(ref waiting) >= MostWaiting)
            return;
        if (Clock.RealTime - begun > Longest)
        {
            Object.Destroy();
            return;
        }
        asked = true;
        nextTime = Clock.RealTime + Interval;
        Screen.Photograph(Take);
    }

    protected override void OnDestroy()
    {
        WriteLatest();
        var finishing = Finish();
        MainThread.Awaited?.Invoke(finishing);

        // Else the program's end would be the film's, too.
        if (!GameLoop.Running)
            finishing.Wait(TimeSpan.FromSeconds(2));
    }

    void Take(Picture picture)
    {
        asked = false;
        if (!Alive)
            return;
        if (latest == null)
            size = (picture.Width, picture.Height);
        WriteLatest();
        (latest, latestTime) = (picture, Clock.RealTime);
    }

    /// <summary>How long it was seen is known only now.</summary>
    void WriteLatest()
    {
        if (latest is not { } picture)
            return;
        int milliseconds = Math.Max(1, (int)((Clock.RealTime - latestTime) * 1000));
        Interlocked.Increment(ref waiting);
        var before = writing;
        writing = Task.Run(() => Write(before, picture, milliseconds));
    }

    async Task Write(Task before, Picture picture, int milliseconds)
    {
        // The window may have another size by now.
        byte[] encoded = VideoWriter.Encode(
            (picture.Width, picture.Height) == size ? picture : picture.Resize(size.Width, size.Height));
        await before;
        file ??= new VideoWriter(Unfinished, size.Width, size.Height);
        file.Add(encoded, milliseconds);
        Interlocked.Decrement(ref waiting);
    }

    async Task Finish()
    {
        Exception? wrong = null;
        try
        {
            try
            {
                await writing.ConfigureAwait(ConfigureAwaitOptions.ForceYielding);
            }
            finally
            {
                file?.Dispose();
            }
            File.Move(Unfinished, path, overwrite: true);
        }
        catch (Exception e)
        {
            wrong = e;
        }
        MainThread.Post(() => ended(wrong));
    }
}
