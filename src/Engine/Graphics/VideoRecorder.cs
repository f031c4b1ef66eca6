using Engine.Display;
using Engine.Scenes;

namespace Engine.Graphics;

/// <summary>
/// Records a video of the screen, without sound, until the component is destroyed. <see cref="VideoPlayer"/> can play it.
/// </summary>
/// <param name="ended">Called on the main thread when the file is complete, or with the error.</param>
public sealed class VideoRecorder(string path, Action<Exception?> ended) : Component
{
    /// <summary>The time between two frames, in seconds.</summary>
    const double Interval = 0.1;

    /// <summary>The maximum length in seconds, because a forgotten recording would fill the disk.</summary>
    const double MaxLength = 600;

    /// <summary>If the machine is too slow, frames are skipped. Otherwise, they would fill the memory.</summary>
    const int MaxWaitingFrames = 4;

    readonly double startTime = Clock.RealTime;
    Task writing = Task.CompletedTask;
    VideoWriter? file;
    Picture? latest;
    double latestTime;
    double nextTime;
    int waitingFrames;

    /// <summary>Whether a screenshot was requested. Requests stay pending while the window isn't visible.</summary>
    bool screenshotRequested;
    (int Width, int Height) size;

    string TemporaryPath => path + ".part";

    protected override void OnFrame()
    {
        if (screenshotRequested || Clock.RealTime < nextTime || Volatile.Read(ref waitingFrames) >= MaxWaitingFrames)
            return;
        if (Clock.RealTime - startTime > MaxLength)
        {
            Object.Destroy();
            return;
        }
        screenshotRequested = true;
        nextTime = Clock.RealTime + Interval;
        Screen.TakeScreenshot(AddFrame);
    }

    protected override void OnDestroy()
    {
        WriteLatest();
        var finishing = Finish();
        Clock.Source.OnTaskStarted(finishing);

        // If the program is about to exit, wait for the file to be completed.
        if (!GameLoop.Running)
            finishing.Wait(TimeSpan.FromSeconds(2));
    }

    void AddFrame(Picture picture)
    {
        screenshotRequested = false;
        if (!Alive)
            return;
        if (latest == null)
            size = (picture.Width, picture.Height);
        WriteLatest();
        (latest, latestTime) = (picture, Clock.RealTime);
    }

    /// <summary>Writes the latest frame. Its duration is only known when the next one is recorded.</summary>
    void WriteLatest()
    {
        if (latest is not { } picture)
            return;
        int milliseconds = Math.Max(1, (int)((Clock.RealTime - latestTime) * 1000));
        Interlocked.Increment(ref waitingFrames);
        var previous = writing;
        writing = Task.Run(() => Write(previous, picture, milliseconds));
    }

    async Task Write(Task previous, Picture picture, int milliseconds)
    {
        // The window may have been resized.
        byte[] encoded = VideoWriter.Encode(
            (picture.Width, picture.Height) == size ? picture : picture.Resize(size.Width, size.Height));
        await previous;
        file ??= new VideoWriter(TemporaryPath, size.Width, size.Height);
        file.Add(encoded, milliseconds);
        Interlocked.Decrement(ref waitingFrames);
    }

    async Task Finish()
    {
        Exception? error = null;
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
            File.Move(TemporaryPath, path, overwrite: true);
        }
        catch (Exception e)
        {
            error = e;
        }
        MainThread.Post(() => ended(error));
    }
}
