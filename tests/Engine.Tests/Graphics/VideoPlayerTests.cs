using Engine.Audio;
using Engine.Display;
using Engine.Graphics;

namespace Engine.Tests.Graphics;

[Collection(nameof(EngineThread))]
public sealed class VideoPlayerTests
{
    /// <summary>An animated WebP: red, green and blue, each for a tenth of a second.</summary>
    static readonly byte[] colors = Convert.FromBase64String(
        "UklGRrQAAABXRUJQVlA4WAoAAAACAAAABwAABwAAQU5JTQYAAAD/////AABBTk1GKAAAAAAAAAAAAAcAAAcAAGQAAAJWUDhMDwAAAC8HwAEABxD9j/4HIqL/"
        + "AQBBTk1GKAAAAAAAAAAAAAcAAAcAAGQAAABWUDhMDwAAAC8HwAEAB9D/iP4HIqL/AQBBTk1GKAAAAAAAAAAAAAcAAAcAAGQAAABWUDhMDwAAAC8HwAEABxDR"
        + "//4HIqL/AQA=");

    static readonly string folder = Directory.CreateTempSubdirectory().FullName;

    readonly ManualTime time = new(DateTime.UnixEpoch);
    readonly VideoPlayer player = new();
    readonly List<VideoEvent> received = [];

    [Fact]
    public void PicturesFollowTheClockWithTheirSound() => Run(() =>
    {
        string file = Path.Combine(folder, "colors.webp");
        File.Copy(Path.Combine(PictureCheck.Repository, "sample/Content/sounds/MasterBank/hud/equip.ogg"),
            Path.ChangeExtension(file, ".ogg"), overwrite: true);
        player.Open(file);
        GameLoop.Step();

        // It may still be on its way.
        File.WriteAllBytes(file, colors);
        Until(() => received.Contains(VideoEvent.FirstFrameReady));
        Assert.Equal((300, 0xFF0000), (player.Duration, Shown()));
        Pass(0.5);
        Assert.Equal((0, 0xFF0000), (player.Position, Shown()));

        player.Play();
        Pass(0.05);
        Assert.Equal(1, Speakers.Playing);
        Pass(0.1);
        Until(() => Shown() == 0x00FF00);
        player.Pause();
        Pass(0.5);
        Assert.Equal(150, player.Position, 1.0);
        player.Play();
        Pass(0.1);
        Until(() => Shown() == 0x0000FF);
        Pass(0.1);
        Assert.Equal(VideoEvent.FinishedPlaying, received[^1]);
        Assert.False(player.IsPlaying);
        Until(() => Shown() == 0xFF0000);

        player.Loop = true;
        player.Play();
        for (int i = 0; i < 10; i++)
            Pass(0.1);
        Assert.True(player.IsPlaying);
        Assert.Equal(2, received.Count);
    });

    [Fact]
    public void ADamagedVideoEndsAtOnce() => Run(() =>
    {
        string file = Path.Combine(folder, "half.webp");
        File.WriteAllBytes(file, colors[..20]);
        player.Open(file);
        player.Play();
        Until(() => received.Count > 0);
        Assert.Equal([VideoEvent.FinishedPlaying], received);
        Assert.False(player.IsOpen);
    });

    void Run(Action test) => EngineThread.Run(() =>
    {
        Clock.Source = time;
        int rate = Screen.TargetFrameRate;
        Screen.TargetFrameRate = 0; // else waiting frames move the clock on
        Screen.Open(new ScriptedWindow(64, 64, new NullGpu()));
        player.Happened += (_, what) => received.Add(what);
        try
        {
            test();
        }
        finally
        {
            player.Close();
            GameLoop.Step();
            Screen.Close();
            Screen.TargetFrameRate = rate;
            Clock.Source = new SystemTime();
        }
    });

    void Pass(double seconds)
    {
        time.Advance(seconds);
        GameLoop.Step();
    }

    /// <summary>Steps until the background has done its part; the clock stands still meanwhile.</summary>
    static void Until(Func<bool> reached)
    {
        Assert.True(SpinWait.SpinUntil(() =>
        {
            GameLoop.Step();
            return reached();
        }, TimeSpan.FromMinutes(2)));
    }

    int Shown()
    {
        byte[] pixel = new byte[4];
        Screen.Gpu.Read(player.Picture, new Box(0, 0, 1, 1), pixel);
        return pixel[0] << 16 | pixel[1] << 8 | pixel[2];
    }
}
