using System.Text;
using Engine.Display;
using Engine.Graphics;
using Engine.Kit;
using Engine.Scenes;

namespace Engine.Tests.Graphics;

[Collection(nameof(EngineThread))]
public sealed class VideoRecorderTests
{
    [Fact]
    public void WhatWasSeenCanBePlayed() => PictureCheck.Offscreen(65, 33, static () =>
    {
        string folder = Directory.CreateTempSubdirectory().FullName;
        string file = Path.Combine(folder, "seen.webp");
        ((PatientGpu)Screen.Gpu).Seen = true;
        var paper = new SceneObject("Paper").Add<Panel>();
        paper.Paint(new Color(1, 0, 0));
        Pass(1);
        Exception? wrong = null;
        bool ended = false;
        var recorder = (VideoRecorder)new SceneObject("Recorder").Add(new VideoRecorder(file, e => (ended, wrong) = (true, e)));

        // No more pictures than may wait, or it would leave out some on a busy machine.
        Pass(0.05);
        paper.Paint(new Color(0, 0, 1));
        Pass(0.11);
        var window = (ScriptedWindow)Screen.Window;
        window.Minimized = true;
        for (int i = 0; i < 5; i++)
            Pass(1);
        window.Minimized = false;
        Pass(0.05);
        recorder.Object.Destroy();
        Until(() => ended);
        Assert.Null(wrong);
        Assert.Equal([file], Directory.GetFiles(folder));

        var player = new VideoPlayer();
        player.Open(file);
        Until(() => player.Picture != null);
        Assert.Equal((65, 33), (player.Picture!.Width, player.Picture.Height));
        Assert.Equal(5170, player.Duration, 5.0);
        Assert.Equal(3, Encoding.Latin1.GetString(File.ReadAllBytes(file)).Split("ANMF").Length - 1);
        Until(() => Shown() is { Red: > 200, Blue: < 50 });
        player.Seek(player.Duration - 1);
        Until(() => Shown() is { Red: < 50, Blue: > 200 });
        player.Close();
        Directory.Delete(folder, recursive: true);

        (byte Red, byte Blue) Shown()
        {
            byte[] pixel = new byte[4];
            Screen.Gpu.Read(player.Picture, new Box(20, 20, 1, 1), pixel);
            return (pixel[0], pixel[2]);
        }
    });

    static void Pass(double seconds)
    {
        ((ManualTime)Clock.Source).Advance(seconds);
        GameLoop.Step();
    }

    /// <summary>Steps until the background has done its part.</summary>
    static void Until(Func<bool> reached) => Assert.True(SpinWait.SpinUntil(() =>
    {
        GameLoop.Step();
        return reached();
    }, TimeSpan.FromMinutes(2)));
}
