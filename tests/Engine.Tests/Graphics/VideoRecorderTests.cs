/*
 * Records a panel on a manual clock, plays the file back and checks size, duration, frame count
 * and colours. Wait advances the clock and runs one frame, so recorded times are exact. WaitFor
 * covers work that ends later, such as finishing and opening the file.
 */
using System.Text;
using Engine.Display;
using Engine.Graphics;
using Engine.Kit;
using Engine.Scenes;
using static Engine.Tests.Graphics.VideoPlayerTests;

namespace Engine.Tests.Graphics;

[Collection(nameof(EngineThread))]
public sealed class VideoRecorderTests
{
    [Fact]
    public void RecordedVideo_CanBePlayed() => PictureCheck.Offscreen(65, 33, static () =>
    {
        string folder = Directory.CreateTempSubdirectory().FullName;
        string file = Path.Combine(folder, "seen.webp");
        ((FrameSkippingGpu)Screen.Gpu).DrawsWindow = true;
        var paper = new SceneObject("Paper").Add<Panel>();
        paper.Paint(new Color(1, 0, 0));
        Wait(1);
        Exception? error = null;
        bool ended = false;
        var recorder = (VideoRecorder)new SceneObject("Recorder").Add(new VideoRecorder(file, e => (ended, error) = (true, e)));

        // Record fewer frames than the recorder's limit, so that it doesn't skip any on a busy machine.
        Wait(0.05);
        paper.Paint(new Color(0, 0, 1));
        Wait(0.11);
        var window = (ScriptedWindow)Screen.Window;
        // The five seconds spent minimized only lengthen the blue frame: it lasts from 0.16 s to
        // 5.21 s.
        window.Minimized = true;
        for (int i = 0; i < 5; i++)
            Wait(1);
        window.Minimized = false;
        Wait(0.05);
        recorder.Object.Destroy();
        WaitFor(() => ended);
        Assert.Null(error);
        // Nothing but the finished video may remain in the folder.
        Assert.Equal([file], Directory.GetFiles(folder));

        var player = new VideoPlayer();
        player.Open(file);
        WaitFor(() => player.Picture != null);
        Assert.Equal((65, 33), (player.Picture!.Width, player.Picture.Height));

        // The red frame lasts 110 ms, the blue one 5050 ms, and the last one 10 ms, which is the minimum.
        Assert.Equal(5170, player.Duration, 5.0);
        const string StartOfFrame = "ANMF";
        // Latin-1 maps each byte to one character, so binary data can be searched as text. Three
        // markers split it into four parts.
        Assert.Equal(3, Encoding.Latin1.GetString(File.ReadAllBytes(file)).Split(StartOfFrame).Length - 1);
        WaitFor(() => GetShownColor() is { Red: > 200, Blue: < 50 });
        // One millisecond before the end lies within the last frame, which lasts 10 ms.
        player.Seek(player.Duration - 1);
        WaitFor(() => GetShownColor() is { Red: < 50, Blue: > 200 });
        player.Close();
        Directory.Delete(folder, recursive: true);

        (byte Red, byte Blue) GetShownColor()
        {
            byte[] pixel = new byte[4];
            Screen.Gpu.Read(player.Picture, new Box(20, 20, 1, 1), pixel);
            return (pixel[0], pixel[2]);
        }
    });

    static void Wait(double seconds)
    {
        ((ManualTime)Clock.Source).Advance(seconds);
        GameLoop.Step();
    }
}
