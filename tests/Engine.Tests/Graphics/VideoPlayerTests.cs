/*
 * Plays a tiny animated WebP file and checks its timing, sound, events and displayed colors. Run
 * provides the engine thread, a manual clock and the cleanup, and collects the player's events in
 * a list. Wait advances the clock and runs one frame, while WaitFor runs frames at a standing
 * clock until background work has arrived. Thus the playback position depends only on Wait,
 * however slow the decoding is.
 */
using Engine.Audio;
using Engine.Display;
using Engine.Graphics;

namespace Engine.Tests.Graphics;

[Collection(nameof(EngineThread))]
public sealed class VideoPlayerTests
{
    /// <summary>An animated WebP file with a red, a green and a blue frame, each for a tenth of a second.</summary>
    static readonly byte[] colors = Convert.FromBase64String(
        "UklGRrQAAABXRUJQVlA4WAoAAAACAAAABwAABwAAQU5JTQYAAAD/////AABBTk1GKAAAAAAAAAAAAAcAAAcAAGQAAAJWUDhMDwAAAC8HwAEABxD9j/4HIqL/"
        + "AQBBTk1GKAAAAAAAAAAAAAcAAAcAAGQAAABWUDhMDwAAAC8HwAEAB9D/iP4HIqL/AQBBTk1GKAAAAAAAAAAAAAcAAAcAAGQAAABWUDhMDwAAAC8HwAEABxDR"
        + "//4HIqL/AQA=");

    /// <summary>
    /// The test runner creates an instance for each test, so each one has its own folder, clock,
    /// player and events.
    /// </summary>
    readonly string folder = Directory.CreateTempSubdirectory().FullName;
    readonly ManualTime time = new(DateTime.UnixEpoch);
    readonly VideoPlayer player = new();
    readonly List<VideoEvent> received = [];

    [Fact]
    public void Video_PlaysInTimeWithItsSound() => Run(() =>
    {
        string file = Path.Combine(folder, "colors.webp");
        // The player finds the sound by its name: the same path as the video, but ending in .ogg.
        File.Copy(Path.Combine(PictureCheck.Repository, "sample/Content/sounds/MasterBank/hud/equip.ogg"),
            Path.ChangeExtension(file, ".ogg"), overwrite: true);
        // The video doesn't exist yet, and a frame must pass without an error or a final event.
        player.Open(file);
        GameLoop.Step();

        // The file may be created later, when its download is complete.
        File.WriteAllBytes(file, colors);
        WaitFor(() => received.Contains(VideoEvent.FirstFrameReady));
        // The duration is in milliseconds: three frames of 100 each.
        Assert.Equal((300, 0xFF0000), (player.Duration, GetShownColor()));
        Wait(0.5);
        // An opened video shows its first frame, but its position stays at 0 until Play is called.
        Assert.Equal((0, 0xFF0000), (player.Position, GetShownColor()));

        player.Play();
        Wait(0.05);
        Assert.Equal(1, Speakers.Playing);
        // The position is now 50 + 100 = 150 ms, within the green frame from 100 to 200 ms.
        Wait(0.1);
        WaitFor(() => GetShownColor() == 0x00FF00);
        player.Pause();
        Wait(0.5);
        // The half second during the pause doesn't count.
        Assert.Equal(150, player.Position, 1.0);
        player.Play();
        // This leads to 250 ms, within the blue frame. The next wait goes to 350 ms, beyond the
        // end at 300.
        Wait(0.1);
        WaitFor(() => GetShownColor() == 0x0000FF);
        Wait(0.1);
        Assert.Equal(VideoEvent.FinishedPlaying, received[^1]);
        Assert.False(player.IsPlaying);
        // After the end, the first frame is shown again.
        WaitFor(() => GetShownColor() == 0xFF0000);

        player.Loop = true;
        player.Play();
        // One second is more than three rounds of 300 ms.
        for (int i = 0; i < 10; i++)
            Wait(0.1);
        Assert.True(player.IsPlaying);
        Assert.Equal(2, received.Count); // no new events, because a loop never finishes
    });

    [Fact]
    public void DamagedVideo_FinishesImmediately() => Run(() =>
    {
        string file = Path.Combine(folder, "half.webp");
        // Only the start of the file remains, so no frame can be decoded. The player must still
        // report the end, or code that waits for it would hang.
        File.WriteAllBytes(file, colors[..20]);
        player.Open(file);
        player.Play();
        WaitFor(() => received.Count > 0);
        Assert.Equal([VideoEvent.FinishedPlaying], received);
        Assert.False(player.IsOpen);
    });

    void Run(Action test) => EngineThread.Run(() =>
    {
        Clock.Source = time;
        // The frame rate isn't reset by EngineThread, so it is restored below for the following
        // tests.
        int rate = Screen.TargetFrameRate;
        Screen.TargetFrameRate = 0; // Otherwise, waiting for the next frame would advance the clock.
        Screen.Open(new ScriptedWindow(64, 64, new NullGpu()));
        player.Happened += (_, videoEvent) => received.Add(videoEvent);
        try
        {
            test();
        }
        finally
        {
            // The player is closed and a frame passes before the folder with its files is deleted.
            player.Close();
            GameLoop.Step();
            Screen.TargetFrameRate = rate;
            Directory.Delete(folder, recursive: true);
        }
    });

    void Wait(double seconds)
    {
        // The clock must advance first, so that the frame already sees the new time.
        time.Advance(seconds);
        GameLoop.Step();
    }

    /// <summary>Runs frames until the background thread has finished its work. The clock doesn't advance.</summary>
    internal static void WaitFor(Func<bool> reached)
    {
        Assert.True(SpinWait.SpinUntil(() =>
        {
            GameLoop.Step();
            return reached();
        }, TimeSpan.FromMinutes(2)));
    }

    /// <summary>
    /// Packs the first pixel as 0xRRGGBB and ignores alpha. One pixel is enough, because each frame
    /// has a single color.
    /// </summary>
    int GetShownColor()
    {
        byte[] pixel = new byte[4];
        Screen.Gpu.Read(player.Picture, new Box(0, 0, 1, 1), pixel);
        return pixel[0] << 16 | pixel[1] << 8 | pixel[2];
    }
}
