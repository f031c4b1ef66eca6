/*
 * Checks how GMediaPlayer downloads, shows, pauses and repeats the video of a component.
 * NewComponent builds a component with the children and the controller that the tests read, and
 * Play hands an address to its player. The first test plays the PNG of PictureServer as a video;
 * the second replaces IVideoPlayer.Create by OnePicture, whose length and position are fixed. The
 * last one checks just how an address becomes a path.
 */
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Ui;

namespace Game.Tests;

public sealed class VideoTests
{
    [Fact]
    public void VideoFromTheWeb_IsDownloadedOnce() => FreshClient.Run(static () =>
    {
        using var server = new PictureServer();
        Headless.Start(new GameApp());
        var component = NewComponent();
        component.AddChild(new GButton { Name = "play_btn" });
        var player = Play(component, server.Address);
        // With a play_btn, the video waits for the click; page 0 is "still" and 1 is "playing".
        Assert.Equal(0, component.GetController("play_state")!.SelectedIndex);
        ((GButton)component.GetChild("play_btn")!).FireClick();
        Assert.Equal(1, component.GetController("play_state")!.SelectedIndex);
        // At the end of the video, the controller returns to "still", but the picture stays.
        AdvanceUntil(() => component.GetController("play_state")!.SelectedIndex == 0);
        Assert.NotNull(((GLoader)component.GetChild("player")!).Texture?.Native);

        component.Dispose();
        var next = NewComponent();
        // The player outlives the disposed component and is handed to the next one, which needs no
        // second download.
        Assert.Same(player, Play(next, server.Address));
        Assert.Equal(1, server.RequestCount);

        // This component has no button to start the video, so the video repeats.
        LuaInstance.luaEnv.Globals["video"] = player.mediaPlayer;
        LuaInstance.luaEnv.Run("video:add_Happened(function(_, event) ended = ended or event == CS.VideoEvent.FinishedPlaying end)");
        AdvanceUntil(static () => LuaInstance.luaEnv.Globals["ended"] is true);
        Assert.True(player.mediaPlayer.IsPlaying);

        Play(next, server.Address + "missing");
        Headless.Until(() => !player.mediaPlayer.IsOpen);
        // The failed request counts, but leaves no file behind.
        Assert.Equal(2, server.RequestCount);
        Assert.Single(Directory.GetFiles(GMediaPlayer.downloadPath));
    });

    [Fact]
    public void HiddenVideo_PausesUntilItIsVisible() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        IVideoPlayer.Create = static () => new OnePicture();
        // An empty file is enough, because OnePicture.Open ignores the path.
        File.WriteAllText(Path.Combine(Directory.CreateDirectory(GMediaPlayer.downloadPath).FullName, "tale.mp4"), "");
        var component = NewComponent();
        var player = Play(component, "tale.mp4");
        GameLoop.Step();
        Assert.NotNull(((GLoader)component.GetChild("player")!).Texture?.Native);
        // 70,000 - 4,500 ms leave 65.5 seconds, shown without the fraction.
        Assert.Equal("01:05", component.GetChild("time_txt")!.Text); // the remaining time

        component.Visible = false;
        Assert.False(player.mediaPlayer.IsPlaying);
        component.Visible = true;
        Assert.True(player.mediaPlayer.IsPlaying);
        player.SetPaused(true);
        component.Visible = false;
        component.Visible = true;
        // A pause set by SetPaused must survive hiding and showing, unlike the pause that hiding
        // causes.
        Assert.False(player.mediaPlayer.IsPlaying);
    });

    [Fact]
    public void VideoPathOutsideItsFolder_IsRejected()
    {
        // Colon, slashes and question mark become spaces, so "://" gives three, and the whole
        // address is a single file name.
        Assert.Equal(
            Path.Combine(GMediaPlayer.downloadPath, "http   a.test tale.mp4 x=1"),
            GMediaPlayer.GetDownloadPath("http://a.test/tale.mp4?x=1"));
        Assert.Equal(Path.Combine(Folders.Packaged, "tale.mp4"), GMediaPlayer.GetDownloadPath("tale.mp4"));
        // Parent folders, absolute paths, backslashes and an empty name give null instead of a
        // path.
        foreach (string outside in (string[])["../tale.mp4", "/etc/passwd", @"http:\..\..\tale.mp4", ""])
            Assert.Null(GMediaPlayer.GetDownloadPath(outside));
    }

    /// <summary>
    /// Checks before each frame, so the clock stops advancing as soon as the condition holds.
    /// </summary>
    static void AdvanceUntil(Func<bool> condition) => Headless.Until(() =>
    {
        if (condition())
            return true;
        Headless.Frame(0.02);
        return false;
    });

    static GComponent NewComponent()
    {
        var component = new GComponent();
        component.AddChild(new GLoader { Name = "player" });
        component.AddChild(new GTextField { Name = "time_txt" });
        component.AddController(new Controller("play_state", ["still", "playing"]));
        GRoot.Instance.AddChild(component);
        return component;
    }

    static GMediaPlayer Play(GComponent component, string url)
    {
        var player = (GMediaPlayer)component.mediaPlayer!;
        player.SetVideoURL(url, loop: false, isHttp: true);
        return player;
    }

    /// <summary>A video with a single image that plays until it is stopped.</summary>
    sealed class OnePicture : IVideoPlayer
    {
        /// <summary>
        /// The accessors discard handlers, since this video never reports an event.
        /// </summary>
        public event Action<IVideoPlayer, VideoEvent>? Happened
        {
            add { }
            remove { }
        }

        public bool IsOpen { get; private set; }

        public bool IsPlaying { get; private set; }

        public bool Loop { get; set; }

        public double Duration => 70_000;

        public double Position => 4_500;

        /// <summary>
        /// Is created with the object, so the screen's GPU must exist by then.
        /// </summary>
        public Texture? Picture { get; } =
            Screen.Gpu.CreateTexture(1, 1, TextureKind.Color, TextureWrap.Clamp, smooth: true, []);

        public void Open(string path) => IsOpen = true;

        public void Play() => IsPlaying = true;

        public void Pause() => IsPlaying = false;

        public void Seek(double milliseconds) { }

        public void Close() => IsOpen = IsPlaying = false;
    }
}
